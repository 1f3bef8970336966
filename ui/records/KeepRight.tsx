import { router, type Href } from 'expo-router';
import { fmtCount } from '@/lib/base/format';
import type { IconName } from '@/ui/icons';
import { HubRow } from '@/ui/kit/HubRow';
import { Heading } from '@/ui/kit/text';
import { TITLES } from '@/ui/titles';

/** What keeps the farm's records whole; `noCollector` is how many deaths have no collector's document. */
export const KeepRight = ({ noCollector }: { noCollector: number }) => (
  <>
    <Heading>Keep them right</Heading>
    {noCollector > 0 && (
      <HubRow
        icon="document"
        title="Add a collector's document"
        sub={`${fmtCount(noCollector, 'death')} with no paperwork yet`}
        urgent
        onPress={() => router.push('/new/disposal')}
      />
    )}
    {ROWS.map(({ to, ...row }) => (
      <HubRow key={row.title} {...row} onPress={() => router.push(to)} />
    ))}
  </>
);

const ROWS: readonly { icon: IconName; title: string; sub: string; to: Href }[] = [
  {
    icon: 'bottle',
    title: 'Get rid of a medicine',
    sub: 'Out of date or left over — pick it off what you bought',
    to: '/new/medicine-disposal',
  },
  {
    icon: 'seedling',
    title: 'Seed, fertiliser or spray bought',
    sub: 'Photograph the bill instead and it fills these in',
    to: '/new/crop-input',
  },
  {
    icon: 'vial',
    title: 'Antibiotics for the vet review',
    sub: "The year's antibiotics added up, ready for your vet",
    to: '/antibiotic-collation',
  },
  {
    icon: 'signpost',
    title: TITLES['visitor-book'],
    sub: 'Write down who comes on',
    to: '/visitor-book',
  },
  {
    icon: 'bottle',
    title: TITLES['new/medicine-purchase'],
    sub: 'Put one in by hand, without a bill',
    to: '/new/medicine-purchase',
  },
  {
    icon: 'syringe',
    title: TITLES['medicine-book'],
    sub: 'Every treatment and its withdrawal',
    to: '/medicine-book',
  },
  {
    icon: 'checklist',
    title: TITLES.audit,
    sub: 'What an assessor would find missing',
    to: '/audit',
  },
  {
    icon: 'tractor',
    title: TITLES.machines,
    sub: 'Services, and when the next is due',
    to: '/machines',
  },
  {
    icon: 'calculator',
    title: TITLES.calculator,
    sub: "The right ml for an animal's weight",
    to: '/calculator',
  },
];
