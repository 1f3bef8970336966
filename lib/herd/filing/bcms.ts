/** Where the farmer deals with the cattle register in person. */

export const CTS_ONLINE = process.env.EXPO_PUBLIC_CTS_ONLINE ?? 'https://www.gov.uk/cattle-tracing-online';
/** Takes reports at any hour. */
export const BCMS_LINE = 'tel:03450111212';
/** Their office, by day: for what only it can settle. */
export const BCMS_OFFICE = '0345 050 1234';
export const BCMS_OFFICE_LINE = `tel:${BCMS_OFFICE.replaceAll(' ', '')}`;
