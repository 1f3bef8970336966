import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useRecords } from '@/ui/useRecords';
import { ListScreen } from './ListScreen';
import { Body } from './text';

type Visitor = { id: string };
let replies: { resolve: (visitors: Visitor[]) => void; reject: (error: Error) => void }[] = [];
const read = (_farm: string) =>
  new Promise<Visitor[]>((resolve, reject) => {
    replies.push({ resolve, reject });
  });

function Visitors({ farm = 'a' }) {
  const records = useRecords(read, farm);
  return (
    <ListScreen
      records={records}
      empty="No visitors yet."
      header={<button onClick={() => void records.reload()}>Reload</button>}
    >
      {({ id }) => <Body>{id}</Body>}
    </ListScreen>
  );
}

const open = () => {
  replies = [];
  return render(<Visitors />);
};
const reply = (i: number, ...ids: string[]) => act(async () => replies[i]!.resolve(ids.map((id) => ({ id }))));
const fail = (i: number) => act(async () => replies[i]!.reject(new Error('disk')));

test('a first reading that fails never looks like an empty list', async () => {
  open();
  expect(screen.queryByText('No visitors yet.')).toBeNull();
  await fail(0);
  expect(screen.queryByText('No visitors yet.')).toBeNull();
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }));
  expect(screen.queryByRole('alert')).toBeNull();
  await reply(1);
  expect(screen.getByText('No visitors yet.')).toBeTruthy();
});

test('what was shown stays while it is read again, and when that fails', async () => {
  open();
  await reply(0, 'vet');
  fireEvent.click(screen.getByText('Reload'));
  expect(screen.getByText('vet')).toBeTruthy();
  await fail(1);
  expect(screen.getByText('vet')).toBeTruthy();
});

test('a late reply doesn’t cover a newer one, nor show under another key', async () => {
  const { rerender } = open();
  fireEvent.click(screen.getByText('Reload'));
  await reply(1, 'new');
  await reply(0, 'old');
  expect(screen.getByText('new')).toBeTruthy();
  rerender(<Visitors farm="b" />);
  expect(screen.queryByText('new')).toBeNull();
  await reply(2, 'theirs');
  expect(screen.getByText('theirs')).toBeTruthy();
});
