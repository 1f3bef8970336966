import { router, useLocalSearchParams } from 'expo-router';
import { isFocusKey } from '@/lib/herd/focusLists';
import { RegisterList } from '@/ui/herd/RegisterList';
import { useRegisterView } from '@/ui/herd/useRegisterView';

/** The register's focus lists over whatever was open, where Back leads again: see `aboveTabs`. */
export default function FocusList() {
  const { focus } = useLocalSearchParams<{ focus?: string }>();
  const [view, change] = useRegisterView();
  return <RegisterList focus={isFocusKey(focus) ? focus : ''} view={view} change={change} onBack={router.back} />;
}
