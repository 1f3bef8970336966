import { html } from '@/lib/base/html';
import { printout } from '@/lib/base/printout';
import { qrPicture } from '@/lib/base/qrCode';
import { pack } from '@/lib/base/regions';
import type { ReferralStatus } from '@/lib/link/farm/referrals';

const CARDS = 8;

// Four of them on another leave room on the sheet. Neighbours share a line to cut along.
const CSS = `
body { font-family: -apple-system, Roboto, 'Segoe UI', Arial, sans-serif; color: #111 }
.cards { display: grid; grid-template-columns: 1fr 1fr; border: 0.3mm dashed #9a9d95; border-width: 0.3mm 0 0 0.3mm }
.card { display: flex; align-items: center; gap: 5mm; height: 64mm; padding: 5mm; overflow: hidden;
  border: 0.3mm dashed #9a9d95; border-width: 0 0.3mm 0.3mm 0; break-inside: avoid }
.card svg { flex: none; width: 36mm; height: 36mm }
.words { min-width: 0; overflow-wrap: anywhere }
.words div { margin-top: 1mm; font-size: 10pt; line-height: 1.25 }
.words .name { margin: 0; font-size: 17pt; font-weight: 800 }
.name i { display: inline-block; width: 4mm; height: 4.6mm; margin-right: 1.5mm; border-radius: 1.2mm; background: #ff5a1f }
.words .scan { font-size: 11pt; font-weight: 700; color: #b23a0c }
.words .code { font-family: Menlo, Consolas, 'Roboto Mono', monospace; font-size: 11pt; font-weight: 700; letter-spacing: 1pt }
.words .from { display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 4; overflow: hidden; font-size: 9pt; color: #6b6e66 }`;

/** A sheet of cards to cut out and hand round at the mart. */
export function cardsHtml({ code, link }: Pick<ReferralStatus, 'code' | 'link'>, farm: string) {
  const from = farm.trim();
  const card = html`<div class="card">
    ${qrPicture(link)}
    <div class="words">
      <div class="name"><i></i>Tavrel</div>
      <div>${pack().livestock.cattleRegister}, the medicine book and bills, done on your phone.</div>
      <div class="scan">Scan the code to try it</div>
      <div class="code">Code ${code}</div>
      ${from && html`<div class="from">From ${from}</div>`}
    </div>
  </div>`;
  return printout({
    title: `Referral cards ${code}`,
    margin: 8,
    css: CSS,
    body: html`<div class="cards">${Array.from({ length: CARDS }, () => card)}</div>`,
  });
}
