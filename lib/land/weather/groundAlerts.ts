import { addDays } from '@/lib/base/days';
import { shortDay, weekdayAndDate } from '@/lib/base/when';
import type { WeatherAlert } from './weatherAlerts';
import type { GroundModel } from './weatherReport';

type Found = WeatherAlert | null;

/** What the model of the ground asks a farmer to think of. */
export function groundAlerts(ground: GroundModel, potatoes: boolean, now: Date): Found[] {
  const month = now.getMonth() + 1;
  return [
    potatoes && month >= 4 && month <= 10 ? blight(ground, now.toISOString().slice(0, 10)) : null,
    sodden(ground),
    month >= 2 && month <= 4 ? grass(ground) : null,
    month <= 3 ? tsum(ground) : null,
  ];
}

function blight({ hutton }: GroundModel, today: string): Found {
  const next = hutton.find((day) => day >= today && day <= addDays(today, 5));
  const day = next ?? hutton.findLast((day) => day < today && day >= addDays(today, -2));
  if (!day) return null;
  return {
    key: 'blight',
    icon: 'leaf',
    title: `Blight weather ${next ? 'coming' : 'this week'} · ${weekdayAndDate(day)}`,
    sub: 'Two warm, humid days running (the Hutton Criteria). Worth a word with your agronomist.',
  };
}

function sodden({ soil, water: { rainNext7 = 0 } }: GroundModel): Found {
  if (soil.moistureWord !== 'saturated' || rainNext7 < 10) return null;
  return {
    key: 'sodden',
    icon: 'rain',
    title: 'Ground saturated, more rain coming',
    sub: `About ${Math.round(rainNext7)} mm this week. Hold off slurry, muck and heavy kit till it drains.`,
  };
}

function grass({ soil: { temp6 = 0, trend } }: GroundModel): Found {
  if (temp6 < 6 || trend === 'cooling') return null;
  return {
    key: 'grass',
    icon: 'leaf',
    title: `Soil at ${Math.round(temp6)}°C: grass is growing`,
    sub: 'A week’s soil temperature at 6 cm, from the model. Turnout and the first nitrogen come into view.',
  };
}

function tsum({ heat }: GroundModel): Found {
  if (!heat?.complete || !heat.tsumReachedOn) return null;
  return {
    key: 'tsum',
    icon: 'leaf',
    title: `T-sum 200 reached ${shortDay(heat.tsumReachedOn)}`,
    sub: 'The first-nitrogen window for grass, if the ground is fit to travel.',
  };
}
