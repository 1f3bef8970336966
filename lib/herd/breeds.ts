/** The cattle register's breed codes. A cross is its pure breed's code and "X"; Dexter is a pure breed. */
export const BREEDS: Readonly<Record<string, string>> = {
  AA: 'Aberdeen Angus',
  AAX: 'Aberdeen Angus X',
  BRB: 'British Blue',
  BRBX: 'British Blue X',
  CH: 'Charolais',
  CHX: 'Charolais X',
  LIM: 'Limousin',
  LIMX: 'Limousin X',
  HE: 'Hereford',
  HEX: 'Hereford X',
  SIM: 'Simmental',
  SIMX: 'Simmental X',
  FR: 'Friesian',
  FRX: 'Friesian X',
  HOL: 'Holstein',
  HOLX: 'Holstein X',
  BSH: 'British Shorthorn',
  BSHX: 'British Shorthorn X',
  SD: 'South Devon',
  SDX: 'South Devon X',
  LH: 'Longhorn',
  LHX: 'Longhorn X',
  DEX: 'Dexter',
  HIG: 'Highland',
  JE: 'Jersey',
  JEX: 'Jersey X',
  SAL: 'Salers',
  SALX: 'Salers X',
  BA: 'Blonde d’Aquitaine',
  BAX: 'Blonde X',
  SH: 'Shorthorn',
  SHX: 'Shorthorn X',
  WB: 'Welsh Black',
  WBX: 'Welsh Black X',
  BB: 'Belgian Blue',
  BBX: 'Belgian Blue X',
};

/** A breed in words. Records hold codes, names and whatever was typed; what is no code stays as it is. */
export const breedName = (breed: string) => BREEDS[breed] ?? breed;

const nameKey = (name: string) =>
  name
    .trim()
    .toUpperCase()
    .replace(/['’]/g, '')
    .replace(/\s+CROSS$/, ' X');

const CODES = new Map(Object.entries(BREEDS).map(([code, name]) => [nameKey(name), code]));

/** The code of the breed with that name, in any letter case, with any apostrophe, and with "cross" for "X". */
export const codeNamed = (name: string) => CODES.get(nameKey(name));

/** The code of a breed that is held as a code or as a name; what is neither stays as it is. */
export function breedCode(breed: string) {
  const code = breed.trim().toUpperCase();
  return BREEDS[code] ? code : (codeNamed(breed) ?? breed);
}
