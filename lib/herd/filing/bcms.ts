/** Where the farmer deals with the cattle register in person. */

export const CTS_ONLINE = process.env.EXPO_PUBLIC_CTS_ONLINE ?? 'https://www.gov.uk/cattle-tracing-online';
export const BCMS_LINE = 'tel:03450111212';
