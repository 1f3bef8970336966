import type { ReactNode } from 'react';
import type { Records } from '@/ui/useRecords';
import { Card } from './Card';
import { Coming } from './Coming';
import { Missing } from './Loaded';
import { Body } from './text';

type Props = { records: Records<unknown>; children: ReactNode };

/** Stands where a list has no rows; what it holds is shown only where it is known that there are none. */
export const NoRows = ({ records, children }: Props) =>
  !records.data ? (
    <Missing {...records} />
  ) : records.coming ? (
    <Coming when={records.coming} />
  ) : typeof children === 'string' ? (
    <Card>
      <Body>{children}</Body>
    </Card>
  ) : (
    children
  );
