/*
 * Reshapes the kept weather report into plain values for the assistant, with alerts as single
 * lines and at most six days ahead. Figures that the report lacks become null, so they read as
 * unknown and not as zero. Whether potatoes are grown is decided by the caller and passed on to
 * the choice of alerts.
 */
import { alertsFor, groundLines, rainSoFar, type GroundModel, type WeatherReport } from '@/lib/land/weather/weather';

/** The forecast that the phone has kept, as the assistant is told of it. */
export const weatherSummary = (report: WeatherReport, potatoes: boolean) => ({
  place: report.place ?? null,
  asOf: report.fetchedAt,
  rainSoFar: rainSoFar(report),
  alerts: alertsFor(report, { potatoes }).map(({ title, sub }) => (sub ? `${title} — ${sub}` : title)),
  ground: report.ground ? groundSummary(report.ground) : null,
  nextDays: report.days.slice(0, 6).map(({ t, max = null, min = null, rainChanceDay = null }) => ({
    day: t.slice(0, 10),
    max,
    min,
    rainChance: rainChanceDay,
  })),
});

/**
 * Heat may be missing from the model and is checked for; soil and water are read directly, so a
 * ground model must carry both.
 */
const groundSummary = ({ soil, water, heat, hutton }: GroundModel) => ({
  lines: groundLines({ soil, water, heat, hutton }),
  soilTemp6cmWeek: soil.temp6 ?? null,
  soilTrend: soil.trend ?? null,
  soilMoisture: soil.moistureWord ?? null,
  rainMinusEvaporation7d: water.balance7 ?? null,
  rainNext7: water.rainNext7 ?? null,
  tsum: heat ? { value: heat.tsum, since: heat.since ?? null, reached200On: heat.tsumReachedOn ?? null } : null,
  blightWeatherDays: hutton,
  note: 'modelled, not measured',
});
