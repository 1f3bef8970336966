import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { enterprisesToOffer } from '@/lib/books/enterprises';
import { addEnterprise, type EnterpriseRecord } from '@/lib/store/money/enterprises';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Field } from '@/ui/kit/Field';
import { LinkLine } from '@/ui/kit/LinkLine';
import { Row } from '@/ui/kit/Row';
import { trySave } from '@/ui/trySave';

/** Adds a part of the farm to keep books for: one of the usual ones with a tap, or any other by its name. */
export function AddEnterprise({ enterprises }: { enterprises: readonly EnterpriseRecord[] }) {
  const [open, setOpen] = useState(false);
  const [typed, type] = useState('');
  const close = () => {
    setOpen(false);
    type('');
  };
  const add = async (name: string) => {
    if (name.trim() && (await trySave(() => addEnterprise(name)))) close();
  };

  if (!open) return <BigButton variant="ghost" title="＋ Add an enterprise" onPress={() => setOpen(true)} />;
  const { common, own } = enterprisesToOffer(typed, enterprises);
  return (
    <Card style={styles.card}>
      <Field
        autoFocus
        label="Add an enterprise"
        placeholder="Search — dairy, sheep, contracting…"
        returnKeyType="done"
        value={typed}
        onChangeText={type}
        onSubmitEditing={() => void add(typed)}
      />
      <View style={styles.rows}>
        {common.map((name) => (
          <Row key={name} title={`＋ ${name}`} onPress={() => add(name)} />
        ))}
        {own && <Row title={`＋ Add “${own}”`} onPress={() => add(own)} />}
      </View>
      <LinkLine title="Cancel" onPress={close} />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { paddingBottom: 6 },
  rows: { marginHorizontal: -16, marginTop: -8 },
});
