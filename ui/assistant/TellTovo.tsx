import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { addNote } from '@/lib/store/talk/notebook';
import { BigButton } from '@/ui/kit/BigButton';
import { Field } from '@/ui/kit/Field';
import { useAskToLeave } from '@/ui/kit/useAskToLeave';
import { trySave } from '@/ui/trySave';

type Props = {
  /** The stored goal, which a chat or another phone may change meanwhile. */
  goal: string;
  reload: () => Promise<unknown>;
};

/** Where the farmer sets the season's goal and tells the assistant a fact. */
export function TellTovo({ goal, reload }: Props) {
  const [typed, typeGoal] = useState<string | null>(null); // null: the box shows the stored goal
  const [fact, typeFact] = useState('');
  const hasGoal = !!typed?.trim() && typed.trim() !== goal;
  const hasFact = !!fact.trim();
  useAskToLeave(hasGoal || hasFact);

  const saveGoal = async () => {
    if (!(await trySave(() => addNote({ kind: 'goal', text: typed! })))) return;
    await reload(); // else the old goal would come back for a moment
    typeGoal((now) => (now === typed ? null : now));
  };
  const tellFact = async () => {
    if (!(await trySave(() => addNote({ kind: 'fact', text: fact })))) return;
    typeFact((now) => (now.startsWith(fact) ? now.slice(fact.length) : now)); // more may have been typed meanwhile
  };

  return (
    <>
      <Field
        multiline
        label="What you’re trying to do this season"
        placeholder={goal || 'Finish the steers by March and get the ewes fit for tupping'} // emptied, it still stands
        value={typed ?? goal}
        onChangeText={(text) => typeGoal(text === goal ? null : text)}
      />
      {hasGoal && <BigButton title="Save the goal" onPress={saveGoal} style={styles.button} />}
      <Field
        multiline
        label="Tell Tovo something"
        placeholder="Bottom Field floods every winter"
        value={fact}
        onChangeText={typeFact}
      />
      {hasFact && <BigButton variant="ghost" title="Noted" onPress={tellFact} style={styles.button} />}
    </>
  );
}

const styles = StyleSheet.create({ button: { marginBottom: 18 } });
