import { LinkLine } from '@/ui/kit/LinkLine';
import { Live } from '@/ui/kit/Live';
import { Body } from '@/ui/kit/text';
import type { Desk } from './useDesk';

/** Stands where a list isn't known: that there is nothing in it would be a guess. */
export const NotHere = ({ tried, again }: Pick<Desk, 'tried' | 'again'>) =>
  tried ? (
    <>
      <Live role="alert">
        <Body>The list didn’t load, so it isn’t known who is on it.</Body>
      </Live>
      <LinkLine title="Try again" onPress={again} />
    </>
  ) : (
    <Body>Checking…</Body>
  );
