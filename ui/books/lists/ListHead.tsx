import { router, type Href } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { BigButton } from '@/ui/kit/BigButton';
import { Card } from '@/ui/kit/Card';
import { Choice } from '@/ui/kit/Choice';
import { Body, Heading } from '@/ui/kit/text';

type Props<Tab extends string> = {
  /** `count` is how many are in it, once that is known. */
  tabs: readonly { key: Tab; label: string; count?: number }[];
  tab: Tab | null;
  /** Stands over the rows, where there are any. */
  heading?: string;
  about?: string;
};

/** Chooses among the lists of a kind. A bill that the farmer came for is looked for no longer then. */
export const ListHead = <Tab extends string>({ tabs, tab, heading, about }: Props<Tab>) => (
  <View>
    <Choice
      options={tabs.map(({ key, label, count }) => ({
        key,
        label: count === undefined ? label : `${label}\u00a0·\u00a0${count}`,
      }))}
      value={tab}
      onChange={(show) => router.setParams({ show, bill: undefined })}
    />
    {heading && (
      <View style={styles.heading}>
        <Heading>{heading}</Heading>
        {about && <Body>{about}</Body>}
      </View>
    )}
  </View>
);

type NoneProps = { title?: string; children?: ReactNode };

/** Stands where a list is empty. */
export const None = ({ title, children }: NoneProps) => (
  <Card style={styles.none}>
    {title && <Heading>{title}</Heading>}
    {children && <Body>{children}</Body>}
  </Card>
);

type NothingProps = { title: string; about: string; button: string; href: Href };

/** Stands where the farm has no paper of the kind at all. */
export const NothingYet = ({ title, about, button, href }: NothingProps) => (
  <Card style={styles.none}>
    <Heading>{title}</Heading>
    <Body>{about}</Body>
    <BigButton title={button} onPress={() => router.push(href)} style={styles.button} />
  </Card>
);

const styles = StyleSheet.create({
  heading: { gap: 4, marginBottom: 12 },
  none: { gap: 4, marginBottom: 12 },
  button: { marginTop: 10 },
});
