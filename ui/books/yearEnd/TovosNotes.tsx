import { StyleSheet } from 'react-native';
import type { YearEndNotes } from '@/lib/books/yearEnd/yearEndPack';
import { Card } from '@/ui/kit/Card';
import { Body, Heading } from '@/ui/kit/text';

/** What the assistant makes of the year, once it has read it. */
export const TovosNotes = ({ notes }: { notes?: YearEndNotes | null }) => (
  <>
    <Heading>Farmer Tovo's notes</Heading>
    {notes ? (
      <Card style={styles.notes}>
        <Body>{notes.summary}</Body>
        {notes.questions.map((question, i) => (
          <Body key={i}>{`• ${question}`}</Body>
        ))}
      </Card>
    ) : (
      <Body>Tovo reads the year and writes down what your accountant will ask. He doesn't change a figure.</Body>
    )}
  </>
);

const styles = StyleSheet.create({ notes: { gap: 10 } });
