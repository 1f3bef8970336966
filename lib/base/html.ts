/** A piece of a page. Only `html` makes one, so whatever else goes into a page is escaped on its way. */
export type Html = { readonly markup: string };
export type Piece = Html | readonly Piece[] | string | number | false | null | undefined;

const SIGNS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** A text as it stands in a page, in quoted attributes too. */
const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => SIGNS[sign]!);

/** html`<td class="${kind}">${row.product}</td>`: texts are escaped, pieces and lists of them go in as they are. */
export const html = (parts: TemplateStringsArray, ...pieces: Piece[]): Html => ({
  markup: parts.reduce((page, part, i) => page + written(pieces[i - 1]) + part),
});

function written(piece: Piece): string {
  if (piece === null || piece === undefined || piece === false) return '';
  if (typeof piece !== 'object') return escapeHtml(String(piece));
  return 'markup' in piece ? piece.markup : piece.map(written).join('');
}
