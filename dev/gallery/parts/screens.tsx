import { later, Part, Phone } from '@/dev/gallery/Part';
import { BigButton } from '@/ui/kit/BigButton';
import { ChatList } from '@/ui/kit/ChatList';
import { ListScreen } from '@/ui/kit/ListScreen';
import { Row } from '@/ui/kit/Row';
import { Screen } from '@/ui/kit/Screen';
import { Steps } from '@/ui/kit/Steps';
import { TagNo } from '@/ui/kit/TagNo';
import { Body } from '@/ui/kit/text';
import { TAGS } from './rows';

const MESSAGES = ['The vet can come on Tuesday.', 'Good morning.'];

const STEPS = [
  { key: 'who', title: 'Which animal?', hint: 'Scan its tag, or type the last digits.', body: <Body>…</Body> },
  { key: 'when', title: 'When was it?', body: <Body>…</Body>, ready: false, missing: 'Choose a day first.' },
];

/** The frames that whole screens stand in. */
export const Screens = () => (
  <>
    <Part name="Steps">
      <Phone>
        <Steps steps={STEPS} onSave={later} />
      </Phone>
    </Part>

    <Part name="ListScreen">
      <Phone>
        <ListScreen card title="Breeding" records={TAGS} empty="None yet.">
          {({ id }) => <Row title={<TagNo tag={id} />} sub="Limousin X · 4 years" chevron onPress={later} />}
        </ListScreen>
      </Phone>
    </Part>

    <Part name="Screen">
      <Phone>
        <Screen title="Your holding" foot={<BigButton title="Stays at the foot" />}>
          <Body>A page that scrolls.</Body>
        </Screen>
      </Phone>
    </Part>

    <Part name="ChatList">
      <Phone>
        <ChatList data={MESSAGES} keyExtractor={String} renderItem={({ item }) => <Body>{item}</Body>} />
      </Phone>
    </Part>
  </>
);
