import { Row } from '@/ui/kit/Row';
import { Body } from '@/ui/kit/text';

type Props = { children: string; ticked: boolean; onTick: (ticked: boolean) => void };

/** What the farmer declares to be true, with a box to tick. */
export const Declaration = ({ children, ticked, onTick }: Props) => (
  <Row card picked={ticked} title={<Body>{children}</Body>} onPress={() => onTick(!ticked)} />
);
