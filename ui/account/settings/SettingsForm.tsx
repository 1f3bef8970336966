import { useRef, useState, type ReactNode, type RefObject } from 'react';
import { View, type ScrollView } from 'react-native';
import type { FarmSettings } from '@/lib/account/settings/farmSettings';
import { BigButton } from '@/ui/kit/BigButton';
import { Field } from '@/ui/kit/Field';
import { Section } from '@/ui/kit/Section';
import { InvoiceSettings } from './InvoiceSettings';
import { LivestockSettings } from './LivestockSettings';
import { StaffSettings } from './StaffSettings';
import { useSettings } from './useSettings';
import { VatSettings } from './VatSettings';

type Props = { stored: FarmSettings; page: RefObject<ScrollView | null> };

/** The settings in four sections, of which one is open at a time. */
export function SettingsForm({ stored, page }: Props) {
  const settings = useSettings(stored);
  const [open, setOpen] = useState<string>();
  const slips = useRef<string>(undefined); // as a long section closes, the next one's head goes up and off the screen

  const section = (title: string, body: ReactNode) => (
    <View
      onLayout={({ nativeEvent: { layout } }) => {
        if (slips.current !== title) return;
        slips.current = undefined;
        page.current?.scrollTo({ y: layout.y - 12, animated: false });
      }}
    >
      <Section
        title={title}
        open={open === title}
        onToggle={() => {
          slips.current = open && open !== title ? title : undefined;
          setOpen(open === title ? undefined : title);
        }}
      >
        {body}
      </Section>
    </View>
  );
  return (
    <>
      <Field label="Farm name" placeholder="Hill Farm" {...settings.typed('farmName')} />
      {section('Livestock settings', <LivestockSettings settings={settings} moves={stored.moves} />)}
      {section('Invoice details', <InvoiceSettings settings={settings} />)}
      {section('VAT and tax', <VatSettings settings={settings} stored={stored} />)}
      {section('Staff', <StaffSettings payday={stored.payday} />)}
      <BigButton title="Save" onPress={settings.save} />
    </>
  );
}
