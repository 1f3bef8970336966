import { StyleSheet, View } from 'react-native';
import { BANNER, LOGO, pickPicture } from '@/lib/account/settings/pictures';
import { BigButton } from '@/ui/kit/BigButton';
import { RemoveLine } from '@/ui/kit/RemoveLine';
import { Hint, Label } from '@/ui/kit/text';
import { InvoiceHead } from './InvoiceHead';
import type { Settings } from './useSettings';

/** The pictures at the top of invoices. */
export function InvoiceBadge({ settings }: { settings: Settings }) {
  const { shown, edit } = settings;
  const { businessLogo: logo, businessBanner: banner } = shown;
  const pickLogo = async () => {
    const businessLogo = await pickPicture(LOGO);
    if (businessLogo) edit({ businessLogo });
  };
  const pickBanner = async () => {
    const businessBanner = await pickPicture(BANNER);
    if (businessBanner) edit({ businessBanner, invoiceTemplate: 'band' }); // the other one has no room for it
  };
  return (
    <View style={styles.badge}>
      <Label>Your badge on invoices</Label>
      <InvoiceHead settings={shown} />
      <View style={styles.row}>
        <BigButton
          variant="ghost"
          title={logo ? 'Change the logo' : 'Add your logo'}
          onPress={pickLogo}
          style={styles.pick}
        />
        {!!logo && <RemoveLine warns label="Remove the logo" onPress={() => edit({ businessLogo: '' })} />}
      </View>
      <View style={styles.row}>
        <BigButton
          variant="ghost"
          title={banner ? 'Change the picture' : 'Add a picture across the top'}
          onPress={pickBanner}
          style={styles.pick}
        />
        {!!banner && <RemoveLine warns label="Remove the picture" onPress={() => edit({ businessBanner: '' })} />}
      </View>
      {shown.businessColour === 'ink' && (
        <Hint style={styles.hint}>No picture and the top of the invoice is plain black.</Hint>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  badge: { gap: 10 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 16 },
  pick: { flexGrow: 1, flexShrink: 1 },
  hint: { marginTop: 0 },
});
