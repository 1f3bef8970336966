import { useState } from 'react';
import { pack } from '@/lib/base/regions';
import { FILE_REGIONS } from '@/lib/land/importFields';
import { Card } from '@/ui/kit/Card';
import { Chips } from '@/ui/kit/Chips';
import { Body } from '@/ui/kit/text';

type Region = (typeof FILE_REGIONS)[number]['key'];

/** The farm's own part of the country, where that isn't Wales. */
const HERE: { readonly [region: string]: Region } = { 'GB-SCT': 'scotland', 'GB-NIR': 'ni' };

/** Where to get a boundary file, by the part of the country. */
export function FileHelp() {
  const [region, setRegion] = useState<Region>(HERE[pack().region] ?? 'wales');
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
