/** Phone numbers as they are typed. `phoneLooksRight` is asked before one is stored, and what is stored stays as typed. */

/** A phone number's digits, with the plus sign that it may begin with: to dial it, or to compare two. */
export const tidyPhone = (text: string) => (/^[\s().-]*\+/.test(text) ? '+' : '') + text.replace(/\D/g, '');

export const phoneLooksRight = (text: string) =>
  /^[\d\s().+-]*$/.test(text.trim()) && /^(0\d{9,10}|\+\d{8,15}|00\d{8,15})$/.test(tidyPhone(text));

/** A phone number as a chat link takes it: the country first, with no sign or 0 before it. */
export const waNumber = (phone: string) =>
  tidyPhone(phone)
    .replace(/^0(?!0)/, '44')
    .replace(/^(\+|00)/, '')
    .replace(/^440/, '44'); // +44 (0)7700 …
