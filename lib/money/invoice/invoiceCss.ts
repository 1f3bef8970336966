import type { DocumentStyle } from '@/lib/base/documentStyle';

/** How an invoice looks, in the farm's own colours. */
export const invoiceCss = ({
  headerBg,
  headerText,
  accent,
  tableHeaderBg,
  tableHeaderText,
  totalBg,
  tableBorder,
  separator,
  grey,
  type,
  page,
  columns,
}: DocumentStyle) => `
body { font: ${type.body}pt/1.4 Helvetica, Arial, sans-serif; color: ${grey.body}; overflow-wrap: anywhere }
p, h1 { margin: 0 }
code { font-family: Menlo, 'Courier New', monospace }
table { border-collapse: collapse }
td { padding: 0; vertical-align: top }
.label { display: block; font-size: ${type.footLead}pt; letter-spacing: 0.04em; text-transform: uppercase; color: ${accent} }
.sides { display: flex; justify-content: space-between; align-items: flex-start; gap: 10mm }
main { padding: 6mm ${page.margin}mm 0 }

header { position: relative; display: flex; justify-content: space-between; align-items: center; gap: 8mm;
  padding: 8mm ${page.margin}mm 6mm }
.brand { position: relative; display: flex; align-items: center; gap: 5mm }
.number { position: relative; text-align: right; white-space: nowrap; font-size: ${type.number}pt; font-weight: bold }
h1 { font-size: ${type.business}pt; line-height: 1.15 }
.badge { flex: none; width: ${page.badge}mm; height: ${page.badge}mm }
.badge img { display: block; width: ${page.badge}mm; height: ${page.badge}mm; object-fit: contain }
.band { background: ${headerBg}; color: ${headerText}; overflow: hidden }
.band .label { color: ${headerText} }
.band p { opacity: 0.85 }
.band .badge { border-radius: 50%; overflow: hidden; background: #fff }
.band .badge img { object-fit: cover }
.band > img, .band > i { position: absolute; left: 0; top: 0; width: 100%; height: 100%; object-fit: cover }
.band > i { background: #000; opacity: 0.45 }
.band > i ~ *, .band > i ~ * .label { color: #fff } /* a bright band's dark text can't be read on the veil */
.plain { border-top: 3mm solid ${headerBg} }
.plain p { color: ${grey.meta} }
.plain .number { color: ${accent} }
.plain::after { content: ''; position: absolute; left: ${page.margin}mm; right: ${page.margin}mm; bottom: 0;
  border-bottom: ${page.rule}mm solid ${separator} }

.to b { display: block }
.to p, .fields code, .pay td:first-child { color: ${grey.meta} }
.dates { flex: none; max-width: 50% }
.dates td { padding-left: 6mm; text-align: right }
.dates .label { line-height: ${type.body * 1.4}pt; white-space: nowrap }
.fields { margin-top: 5mm }

.lines { margin-top: 6mm }
.lines table { width: 100%; table-layout: fixed }
.lines td, .lines th { padding: ${page.cellPadV}mm ${page.cellPadH}mm; border-bottom: ${page.hairline}pt solid ${tableBorder};
  font-variant-numeric: tabular-nums }
.lines th { background: ${tableHeaderBg}; color: ${tableHeaderText}; font-size: ${type.footLead}pt; text-align: left;
  text-transform: uppercase }
.lines td p { font-size: ${type.note}pt; color: ${grey.note} }
.lines .qty { width: ${columns.qty}mm }
.lines .unit { width: ${columns.unit}mm; text-align: center; color: ${grey.meta} }
.lines th.unit { color: ${tableHeaderText} }
.lines .rate { width: ${columns.rate}mm }
.lines .vat { width: ${columns.vat}mm }
.lines .amount { width: ${columns.amount}mm }
.lines .qty, .lines .rate, .lines .vat, .lines .amount { text-align: right; white-space: nowrap }
.lines s { visibility: hidden }
.lines .group { break-after: avoid }
.lines .group td { padding-top: 3.5mm; color: ${accent}; font-size: ${type.footLead}pt; font-weight: bold;
  text-transform: uppercase }

.whole { break-inside: avoid }
.sides.whole { margin-top: 6mm }
.pay { min-width: 70mm; padding: 3mm 4mm; background: ${totalBg} }
.pay td { padding-right: 5mm; white-space: nowrap }
.pay td + td { padding-right: 0; white-space: normal }
.totals { min-width: 70mm; margin-left: auto; font-variant-numeric: tabular-nums }
.totals td { padding: 1mm 0 1mm 6mm; text-align: right; white-space: nowrap }
.totals td:last-child { padding-right: ${page.cellPadH}mm } /* under the amounts */
.totals td:first-child { color: ${grey.label} }
.totals .due td { padding-top: 2mm; border-top: ${page.rule}mm solid ${separator}; font-size: ${type.total}pt; font-weight: bold;
  color: ${accent} }
.totals .due td:first-child { font-size: ${type.body}pt; line-height: ${type.total * 1.4}pt; text-transform: uppercase }
.notes { margin-top: 8mm; padding-top: 3mm; border-top: ${page.hairline}pt solid ${grey.hair} }
.notes p { min-height: 1.4em; font-size: ${type.note}pt; color: ${grey.note} }
footer { margin-top: 8mm; text-align: center; font-size: ${type.footSub}pt; color: ${grey.footSub} }
footer b { font-size: ${type.footLead}pt; color: ${grey.footLead} }`;
