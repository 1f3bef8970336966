import { Image, StyleSheet, View } from 'react-native';
import type { SettingsForm } from '@/lib/account/settings/farmSettings';
import { resolveDocumentStyle } from '@/lib/base/documentStyle';
import { Text } from '@/ui/kit/text';
import { radius } from '@/ui/theme';

/** The top of an invoice, as `invoiceCss` has it printed. */
export function InvoiceHead({ settings }: { settings: SettingsForm }) {
  const { headerBg, headerText, grey, template } = resolveDocumentStyle(
    settings.invoiceTemplate,
    settings.businessColour,
  );
  const isBand = template === 'band';
  const banner = isBand && settings.businessBanner;
  const name = settings.tradingName.trim() || settings.farmName.trim() || 'Your name here';
  return (
    <View style={[styles.strip, isBand ? { backgroundColor: headerBg } : [styles.plain, { borderTopColor: headerBg }]]}>
      {!!banner && (
        <>
          <Image source={{ uri: banner }} resizeMode="cover" alt="" style={StyleSheet.absoluteFill} />
          <View style={[StyleSheet.absoluteFill, styles.shade]} />
        </>
      )}
      {!!settings.businessLogo && (
        <View style={[styles.badge, isBand && styles.round]}>
          <Image source={{ uri: settings.businessLogo }} resizeMode="cover" alt="" style={styles.logo} />
        </View>
      )}
      <Text numberOfLines={1} style={[styles.name, { color: banner ? '#FFFFFF' : isBand ? headerText : grey.body }]}>
        {name}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 84,
    padding: 16,
    borderRadius: radius.control,
    overflow: 'hidden',
  },
  plain: { borderTopWidth: 8, backgroundColor: '#FFFFFF' },
  shade: { backgroundColor: '#000000', opacity: 0.35 },
  badge: { width: 44, height: 44, backgroundColor: '#FFFFFF', overflow: 'hidden' },
  round: { borderRadius: 22 },
  logo: { width: 44, height: 44 },
  name: { flex: 1, fontWeight: '800', fontSize: 18 },
});
