import { router } from 'expo-router';
import { todayHere } from '@/lib/base/days';
import { tell } from '@/lib/device/dialogs';
import { savePurchase, type PurchaseAnswers } from '@/lib/health/medicineForms';
import { BigButton } from '@/ui/kit/BigButton';
import { DateField } from '@/ui/kit/DateField';
import { Field } from '@/ui/kit/Field';
import { Screen } from '@/ui/kit/Screen';
import { Hint } from '@/ui/kit/text';
import { useAnswers } from '@/ui/kit/useAnswers';
import { trySave } from '@/ui/trySave';
import { usePack } from '@/ui/useRegion';

/** Puts one medicine bought into the purchase record. */
export default function NewMedicinePurchase() {
  const { answers, picked, typed } = useAnswers<PurchaseAnswers>(() => ({
    product: '',
    purchasedAt: todayHere(),
    quantity: '',
    batch: '',
    expiry: '',
    supplier: '',
    bottleNo: '',
  }));
  const { name: scheme } = usePack().livestock.assurance;
  const year = Number(todayHere().slice(0, 4));

  const save = async () => {
    if (!answers.product.trim()) return tell('Which medicine?', "Put the name as it's written on the bottle.");
    if (await trySave(() => savePurchase(answers))) router.back();
  };

  return (
    <Screen>
      <Field label="Name of medicine" placeholder="Fluke drench 2.5%" {...typed('product')} />
      <DateField past label="Date of purchase" {...picked('purchasedAt')} />
      <Field label="Quantity purchased" placeholder="2 x 5L" {...typed('quantity')} />
      <Field label="Batch number" placeholder="B2241" autoCapitalize="characters" {...typed('batch')} />
      <DateField label="Expiry date" years={[year, year + 6]} {...picked('expiry')} />
      <Field label="Supplier" placeholder="Marches Vets" {...typed('supplier')} />
      <Field
        multiline // for the words in the box, which take two lines
        submitBehavior="blurAndSubmit"
        label="Bottle no. (optional)"
        placeholder="Cross-reference with the administration record"
        {...typed('bottleNo')}
      />
      <BigButton title="Save — into the purchase record" onPress={save} />
      <Hint>
        {`Everything but the bottle number is a required column on the ${scheme} form. Anything you leave blank prints as an amber dash so you can see what's missing before an assessor does.`}
      </Hint>
    </Screen>
  );
}
