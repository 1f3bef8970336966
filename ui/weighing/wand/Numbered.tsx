import { Body } from '@/ui/kit/text';

/** Steps to take, or things to look at, one after another. */
export const Numbered = ({ lines }: { lines: readonly string[] }) =>
  lines.map((line, i) => <Body key={line}>{`${i + 1}. ${line}`}</Body>);
