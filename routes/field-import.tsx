import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator } from 'react-native';
import { pack } from '@/lib/base/regions';
import { tell, Told } from '@/lib/device/dialogs';
import { pickFile } from '@/lib/device/pickFile';
import { findNew, whyNot, type Found, type From } from '@/lib/land/importFields';
import { parcelsIn, parcelsOf, type Parcel } from '@/lib/land/lookUps/parcels';
import { BigButton } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { Field } from '@/ui/kit/Field';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading, Small } from '@/ui/kit/text';
import { FileHelp } from '@/ui/land/import/FileHelp';
import { ParcelPicker } from '@/ui/land/import/ParcelPicker';
import { colors } from '@/ui/theme';

const SOURCES = [
  { key: 'england', label: 'England (SBI)' },
  { key: 'file', label: 'Wales, Scotland, NI or a file' },
] as const;
type Source = (typeof SOURCES)[number]['key'];

/** Turns all of a farm's land parcels into fields: England's come by the farm's number, all others from a file. */
export default function FieldImport() {
  const [source, setSource] = useState<Source>(() => (pack().features.rpaImport ? 'england' : 'file'));
  const [typed, setTyped] = useState('');
  const [busy, setBusy] = useState(false);
  const [found, setFound] = useState<Found | null>(null);
  const here = useRef(false);
  useEffect(() => {
    here.current = true;
    return () => void (here.current = false);
  }, []);

  /** Shows what is new among the parcels asked for. A screen that was left meanwhile says nothing. */
  const show = async (ask: () => Promise<Parcel[]>, from: From, none: string, failed: string) => {
    setBusy(true);
    try {
      const offers = await findNew(await ask(), none);
      setFound({ offers, from });
    } catch (error) {
      setBusy(false);
      if (here.current) await tell(...(error instanceof Told ? error.words : ([failed, whyNot(error)] as const)));
    }
  };

  const fetchParcels = () => {
    const sbi = typed.replace(/\D/g, '');
    if (sbi.length !== 9)
      return tell('An SBI is 9 numbers', 'It’s on letters from the RPA and at the top of the Rural Payments service.');
    const none = 'The RPA has no land under that SBI. Check the number, or draw your fields instead.';
    return show(() => parcelsOf(sbi), { source: 'rpa', sbi }, none, 'Couldn’t bring your fields in');
  };

  const readFile = async () => {
    const file = await pickFile().catch(() => null);
    if (!file) return;
    if (file.size && file.size > 3_000_000)
      return tell('That file is too big', 'Export just your own holding, not the whole area.');
    const none = 'There were no field outlines in that file.';
    await show(() => parcelsIn(file), { source: 'import' }, none, 'Couldn’t read that file');
  };

  if (found) return <ParcelPicker found={found} />;
  return (
    <Screen style={{ gap: 12 }}>
      <Chips options={SOURCES} value={source} onChange={setSource} />
      {source === 'england' ? (
        <>
          <Heading>Your SBI</Heading>
          <Body>
            The 9-number Single Business Identifier on your RPA letters. Your field outlines come straight from the RPA.
          </Body>
          <Field
            label="SBI"
            inputMode="numeric"
            maxLength={11}
            placeholder="106 123 456"
            value={typed}
            onChangeText={setTyped}
          />
          <BigButton title={busy ? 'Fetching your fields…' : 'Find my fields'} disabled={busy} onPress={fetchParcels} />
          <Small>
            The outlines are the RPA&apos;s, made from Ordnance Survey data and licensed to you to use for your own
            farm.
          </Small>
        </>
      ) : (
        <>
          <Heading>Your fields file</Heading>
          <FileHelp />
          <BigButton title={busy ? 'Reading your fields…' : 'Pick the file'} disabled={busy} onPress={readFile} />
          <Small>
            Tavrel reads a zipped shapefile, KML, KMZ or GeoJSON. The outlines stay yours and are kept with your
            farm&apos;s records.
          </Small>
        </>
      )}
      {busy && <ActivityIndicator color={colors.pasture} />}
    </Screen>
  );
}
