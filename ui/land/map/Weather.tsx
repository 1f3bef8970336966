import { useMemo, useRef, useState } from 'react';
import { growing } from '@/lib/land/crops/crops';
import type { Land, Recorded } from '@/lib/land/map/mapRecords';
import { alertsFor, type WeatherReport } from '@/lib/land/weather/weather';
import { weatherStrip } from '@/lib/land/weather/weatherWords';
import { useOwnBack } from '@/ui/kit/useOwnBack';
import { StripLine } from './StripLine';
import { WeatherSheet } from './WeatherSheet';

type Props = { report: WeatherReport; land: Land; recorded?: Recorded };

/** The farm's weather in a strip, with a sheet of all that is known of it. */
export function Weather({ report, land, recorded }: Props) {
  const [open, setOpen] = useState(false);
  const potatoes = useMemo(() => !!recorded && growing(land.fields, recorded.events, /potato/i), [land, recorded]);
  const alerts = useMemo(() => alertsFor(report, { potatoes }), [report, potatoes]);
  const close = () => setOpen(false);
  useOwnBack({ own: open, onBack: close, leaving: useRef(false) });
  return (
    <>
      <StripLine {...weatherStrip(report, alerts)} onPress={() => setOpen(true)} />
      <WeatherSheet report={report} alerts={alerts} open={open} onClose={close} />
    </>
  );
}
