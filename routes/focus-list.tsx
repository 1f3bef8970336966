import { router, useLocalSearchParams } from 'expo-router';
import { isFocusKey } from '@/lib/herd/register/focusLists';
import { RegisterList } from '@/ui/herd/register/RegisterList';
import { useRegisterView } from '@/ui/herd/register/useRegisterView';

/** The register's focus lists over whatever was open, where Back leads again: see `aboveTabs`. */
export default function FocusList() {
  const { focus } = useLocalSearchParams<{ focus?: string }>();
  const [view, change] = useRegisterView();
  return <RegisterList focus={isFocusKey(focus) ? focus : ''} view={view} change={change} onBack={router.back} />;
}
