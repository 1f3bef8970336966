import { StyleSheet } from 'react-native';
import { sameTag } from '@/lib/base/compareTags';
import { spacedTag } from '@/lib/base/tags';
import { isHere } from '@/lib/herd/register/register';
import { aboutUntagged } from '@/lib/herd/tags/untagged';
import { animalLabel, getAnimal, statusLabel } from '@/lib/store/herd/animals';
import type { OtherTag } from '@/lib/store/herd/herdImport';
import { openAnimal } from '@/ui/herd/herdLook';
import { Card } from '@/ui/kit/Card';
import { RowsBox } from '@/ui/kit/ListBox';
import { Row } from '@/ui/kit/Row';
import { TagNo } from '@/ui/kit/TagNo';
import { Body, Heading } from '@/ui/kit/text';
import { colors } from '@/ui/theme';
import { useRecords } from '@/ui/useRecords';
import { usePack } from '@/ui/useRegion';

/** The animals that a herd list has under another tag than the register. Each leads to its page, where that is put right. */
export function OtherTags({ animals }: { animals: readonly OtherTag[] }) {
  const register = usePack().livestock.cattleRegister;
  return (
    <>
      <Card style={styles.card}>
        <Heading>{`${animals.length} ${animals.length === 1 ? 'has' : 'have'} another tag on this export`}</Heading>
        <Body>
          {`Same mother and day of birth, so it's one animal, and your register keeps its own tag. If that is wrong or missing, put it right on the animal's page. If ${register}'s is wrong, tell them.`}
        </Body>
      </Card>
      <RowsBox rows={animals.map((one) => ({ ...one, id: one.animal.id }))}>{(one) => <Tags {...one} />}</RowsBox>
    </>
  );
}

function Tags({ animal: compared, listed }: OtherTag) {
  const animal = useRecords(getAnimal, compared.id).data ?? compared;
  const isRight = listed.some((tag) => sameTag(tag, animal.tag)); // it was put right since
  return (
    <Row
      chevron
      title={<TagNo tag={animalLabel(animal)} />}
      sub={[
        aboutUntagged(animal).join(' · '),
        !isHere(animal) && statusLabel(animal.status),
        isRight ? 'Now the same as on the export' : `On the export: ${listed.map(spacedTag).join(' or ')}`,
      ]}
      onPress={() => openAnimal(animal.id)}
    />
  );
}

const styles = StyleSheet.create({ card: { gap: 10, borderColor: colors.twine } });
