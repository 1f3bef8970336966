import type { Point } from '@/lib/store/land/outlines';

/** Britain's own grid: metres east and north of a point in the sea south-west of Cornwall. */
export type Metres = [east: number, north: number];

const radians = (degrees: number) => (degrees * Math.PI) / 180;
const seconds = (angle: number) => radians(angle / 3600);

const WGS84 = { a: 6378137, b: 6356752.314 };
const AIRY = { a: 6377563.396, b: 6356256.909 };
const SCALE = 0.9996012717;
const TRUE_ORIGIN = { lat: radians(49), lng: radians(-2), east: 400_000, north: -100_000 };

/** Latitude and longitude on the old ellipsoid, which lies up to 120 metres from the satellites'. */
function onAiry([lng, lat]: Point) {
  const [phi, lambda] = [radians(lat), radians(lng)];
  const e2 = 1 - (WGS84.b / WGS84.a) ** 2;
  const nu = WGS84.a / Math.sqrt(1 - e2 * Math.sin(phi) ** 2);
  const x = nu * Math.cos(phi) * Math.cos(lambda);
  const y = nu * Math.cos(phi) * Math.sin(lambda);
  const z = nu * (1 - e2) * Math.sin(phi);
  const [rx, ry, rz, s] = [seconds(-0.1502), seconds(-0.247), seconds(-0.8421), 1 + 20.4894e-6];
  const x2 = -446.448 + s * x - rz * y + ry * z;
  const y2 = 125.157 + rz * x + s * y - rx * z;
  const z2 = -542.06 - ry * x + rx * y + s * z;
  const airyE2 = 1 - (AIRY.b / AIRY.a) ** 2;
  const across = Math.hypot(x2, y2);
  let newPhi = Math.atan2(z2, across * (1 - airyE2));
  for (let i = 0; i < 5; i++) {
    const sin = Math.sin(newPhi);
    newPhi = Math.atan2(z2 + (airyE2 * AIRY.a * sin) / Math.sqrt(1 - airyE2 * sin ** 2), across);
  }
  return { phi: newPhi, lambda: Math.atan2(y2, x2) };
}

/** A point on the national grid, right to some five metres. */
export function toGrid(point: Point): Metres {
  const { phi, lambda } = onAiry(point);
  const { a, b } = AIRY;
  const [sin, cos, tan2] = [Math.sin(phi), Math.cos(phi), Math.tan(phi) ** 2];
  const e2 = 1 - (b / a) ** 2;
  const nu = (a * SCALE) / Math.sqrt(1 - e2 * sin ** 2);
  const rho = (nu * (1 - e2)) / (1 - e2 * sin ** 2);
  const eta2 = nu / rho - 1;
  const n = (a - b) / (a + b);
  const [less, more] = [phi - TRUE_ORIGIN.lat, phi + TRUE_ORIGIN.lat];
  const meridian =
    b *
    SCALE *
    ((1 + n + 1.25 * (n ** 2 + n ** 3)) * less -
      (3 * (n + n ** 2) + 2.625 * n ** 3) * Math.sin(less) * Math.cos(more) +
      1.875 * (n ** 2 + n ** 3) * Math.sin(2 * less) * Math.cos(2 * more) -
      (35 / 24) * n ** 3 * Math.sin(3 * less) * Math.cos(3 * more));
  const d = lambda - TRUE_ORIGIN.lng;
  const east =
    nu * cos * d +
    (nu / 6) * cos ** 3 * (nu / rho - tan2) * d ** 3 +
    (nu / 120) * cos ** 5 * (5 - 18 * tan2 + tan2 ** 2 + 14 * eta2 - 58 * tan2 * eta2) * d ** 5;
  const north =
    (nu / 2) * sin * cos * d ** 2 +
    (nu / 24) * sin * cos ** 3 * (5 - tan2 + 9 * eta2) * d ** 4 +
    (nu / 720) * sin * cos ** 5 * (61 - 58 * tan2 + tan2 ** 2) * d ** 6;
  return [TRUE_ORIGIN.east + east, TRUE_ORIGIN.north + meridian + north];
}

/** The same the other way round, by coming nearer until it fits. */
export function fromGrid([east, north]: Metres): Point {
  let point: Point = [-2, 54];
  for (let i = 0; i < 10; i++) {
    const [e, n] = toGrid(point);
    const [lng, lat] = point;
    point = [lng + (east - e) / (111_320 * Math.cos(radians(lat))), lat + (north - n) / 111_200];
  }
  return point;
}

/** The letters that name a square of 100 kilometres, as SO. */
function squareOf([east, north]: Metres) {
  const [e, n] = [Math.floor(east / 100_000), Math.floor(north / 100_000)];
  const letter = (row: number, column: number) => 'ABCDEFGHJKLMNOPQRSTUVWXYZ'[(4 - row) * 5 + column];
  const [outerE, outerN] = [Math.floor(e / 5) + 2, Math.floor(n / 5) + 1];
  return `${letter(outerN, outerE)}${letter(((n % 5) + 5) % 5, ((e % 5) + 5) % 5)}`;
}

/** A point as a land parcel's reference: its square kilometre, and where in that, to ten metres. SO1234 5678 */
export function parcelRef(at: Metres) {
  const digits = (by: number) => at.map((m) => String(Math.floor(m / by) % 100).padStart(2, '0')).join('');
  return `${squareOf(at)}${digits(1000)} ${digits(10)}`;
}
