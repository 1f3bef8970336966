import { StyleSheet } from 'react-native';
import { taxLines } from '@/lib/books/incomeTax/taxLines';
import { leftToDo } from '@/lib/books/incomeTax/yearEndSteps';
import { Card } from '@/ui/kit/Card';
import { Body, Heading, Small } from '@/ui/kit/text';
import { Declaration } from '../Declaration';
import { Unheard } from '../Unheard';
import { SendButton } from './SendButton';
import { TaxDue } from './TaxDue';
import type { StepProps } from './useYearEnd';

/** What HMRC make of the year, once all steps have gone; and the return, once the farmer declares that to be right. */
export function YourTax({ year, yearEnd }: StepProps) {
  const { taxYear, told, load, running, tax, changed } = yearEnd;
  const { declaration } = told;
  const { calculation, workOut, submit, isTicked, tick } = tax;
  const left = leftToDo(year, changed);
  const id = calculation?.calculationId;
  return (
    <>
      <Heading>Your tax</Heading>
      {left.length > 0 ? (
        <Body>{`Still to do: ${left.join(', ')}.`}</Body>
      ) : (
        <SendButton
          title="Work out the tax"
          busyTitle="HMRC are working it out…"
          name="calc"
          variant="primary"
          running={running}
          onPress={workOut}
        />
      )}
      {calculation && !left.length && (
        <Card style={styles.card}>
          <TaxDue title={`HMRC's calculation for ${taxYear}`} calculation={calculation} lines={taxLines(calculation)} />
          <Small>
            Doesn't look right? Change what's wrong — your books, the year-end pack or a step above — send it again, and
            work the tax out again.
          </Small>
          {!calculation.errors?.length && (
            <>
              {declaration ? (
                <Declaration ticked={isTicked} onTick={tick}>
                  {declaration}
                </Declaration>
              ) : (
                <Unheard warns say="The declaration that you have to read first didn't load." load={load} />
              )}
              <SendButton
                title={year.declaredAt ? 'Send the changed return' : 'Send my tax return'}
                name="send"
                variant="primary"
                running={running}
                off={!isTicked || !id || running.busy}
                onPress={() => id && submit(id)}
              />
            </>
          )}
        </Card>
      )}
    </>
  );
}

const styles = StyleSheet.create({ card: { gap: 12 } });
