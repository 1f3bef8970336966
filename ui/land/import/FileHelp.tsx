import { useState } from 'react';
import { FILE_REGIONS } from '@/lib/land/importFields';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { Body } from '@/ui/kit/text';

/** Where to get a boundary file, by the part of the country. */
export function FileHelp() {
  const [region, setRegion] = useState<(typeof FILE_REGIONS)[number]['key']>('wales');
  return (
    <>
      <Body>Where are you farming?</Body>
      <Chips options={FILE_REGIONS} value={region} onChange={setRegion} />
      <Card>
        <Body>{FILE_REGIONS.find(({ key }) => key === region)!.help}</Body>
      </Card>
    </>
  );
}
