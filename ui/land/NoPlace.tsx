import { Card } from '@/ui/kit/Card';
import { Coming } from '@/ui/kit/Coming';
import { Loaded } from '@/ui/kit/Loaded';
import { Screen } from '@/ui/kit/Screen';
import { Body } from '@/ui/kit/text';
import type { Records } from '@/ui/useRecords';

type Props = { what: 'field' | 'building'; records: Records<unknown> };

/** Stands where the page of a field or building will be once it's read, or was until it was deleted. */
export const NoPlace = ({ what, records }: Props) => (
  <Screen>
    <Loaded records={records}>
      {() =>
        records.coming ? (
          <Coming when={records.coming} />
        ) : (
          <Card>
            <Body>{`This ${what} isn’t on your map any more. It may have been deleted on another phone.`}</Body>
          </Card>
        )
      }
    </Loaded>
  </Screen>
);
