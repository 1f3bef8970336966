import { StyleSheet } from 'react-native';
import { fmtMoney } from '@/lib/base/format';
import { dayWords } from '@/lib/books/dateWords';
import { packProfit } from '@/lib/books/yearEnd/packWords';
import { packYears } from '@/lib/books/yearEnd/yearEndPack';
import { LacksNewest } from '@/ui/books/LacksNewest';
import { Unheard } from '@/ui/books/Unheard';
import { Answers } from '@/ui/books/yearEnd/Answers';
import { PackFigures } from '@/ui/books/yearEnd/PackFigures';
import { TovosNotes } from '@/ui/books/yearEnd/TovosNotes';
import { useYearEndPack, type Work } from '@/ui/books/yearEnd/useYearEndPack';
import { BigButton } from '@/ui/kit/BigButton';
import { Chips } from '@/ui/kit/Chips';
import { Live } from '@/ui/kit/Live';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Body, Heading, Small } from '@/ui/kit/text';
import { useRecords } from '@/ui/useRecords';

/** A draft of a year's accounts, for the farmer and the accountant. */
export default function YearEndScreen() {
  const years = useRecords(packYears);
  return (
    <Screen style={styles.page}>
      <Loaded records={years}>{(years) => <YearEnd years={years} />}</Loaded>
    </Screen>
  );
}

function YearEnd({ years }: { years: Awaited<ReturnType<typeof packYears>> }) {
  const { year, choose, record, say, load, hasNewest, form, edit, isSaved, busy, run } = useYearEndPack(years);
  const button = (work: Work, title: string, busyTitle: string) => ({
    title: busy === work ? busyTitle : title,
    off: !!busy,
    onPress: () => run(work),
  });
  const { pack, notes } = record ?? {};
  return (
    <>
      <Chips options={years.map(({ to, label }) => ({ key: to, label }))} value={year.to} onChange={choose} />
      {(!pack || say !== '') && <Unheard warns say={say} load={load} />}
      {record && pack && (
        <>
          {hasNewest === false && <LacksNewest />}
          <PackFigures pack={pack} />
          <Heading style={styles.heading}>{`On ${dayWords(pack.to)}`}</Heading>
          <Body>The few things only you know. Leave out what you don't have yet.</Body>
          <Answers record={record} form={form} edit={edit} />
          <BigButton {...button('save', 'Save and work it out', 'Working it out…')} />
          <Live>
            {isSaved && <Body>{`Saved. ${packProfit(pack).label}: ${fmtMoney(packProfit(pack).profit)}`}</Body>}
          </Live>
          <TovosNotes notes={notes} />
          <BigButton
            variant="ghost"
            {...button('notes', notes ? 'Ask Tovo again' : 'Ask Tovo to read it', 'Tovo’s reading it…')}
          />
          <BigButton {...button('share', 'Save or send the PDF', 'Making it…')} />
          <BigButton variant="ghost" {...button('print', 'Print it', 'Making it…')} />
          <Small>A draft for you and your accountant to check, worked out from your records. Not audited.</Small>
        </>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  page: { gap: 12 },
  heading: { marginTop: 12 },
});
