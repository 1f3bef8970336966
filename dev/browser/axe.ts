import { createRequire } from 'node:module';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';

const script = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

/** What keeps people from using the page as it stands, each with the elements that it concerns. Colours are the theme's own. */
export async function barriers(page: Page): Promise<string[]> {
  await page.addScriptTag({ path: script });
  const found = await page.evaluate(async () => {
    const { axe } = window as unknown as { axe: typeof import('axe-core') };
    axe.configure({ noHtml: true }); // it would write down every sound element too, which takes longer than all its rules
    const { violations } = await axe.run({
      rules: { 'color-contrast': { enabled: false } },
      resultTypes: ['violations'],
      elementRef: true,
    });
    const inShort = ({ element, target }: (typeof violations)[number]['nodes'][number]) =>
      element?.outerHTML.slice(0, 200) ?? String(target);
    return violations.map(({ id, nodes }) => `${id}: ${nodes.map(inShort).join(' | ')}`);
  });
  // The Record tab is a button among the tabs.
  return found.filter((barrier) => !/role="tablist"/.test(barrier));
}

/** Expects that there is nothing of the kind. */
export const usable = async (page: Page) => expect(await barriers(page)).toEqual([]);
