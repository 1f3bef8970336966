import { printDoc, viewPdf } from '@/lib/link/documents';
import { BigButton, Pair } from '@/ui/kit/BigButton';
import { useMaking } from '@/ui/useMaking';

type Props = {
  /** What the service host keeps the PDF under. */
  name: string;
  /** The title of what is said when it can't be made. */
  failed: string;
  disabled?: boolean;
  /** Makes the page, as HTML. */
  page: () => string | Promise<string>;
};

/** Puts a record on paper, or shows it as a PDF. */
export function PrintButtons({ name, failed, disabled, page }: Props) {
  const { busy, make } = useMaking<'print' | 'view'>(failed);
  const off = disabled || !!busy;
  return (
    <Pair>
      <BigButton
        half
        title={busy === 'print' ? 'Making it…' : 'Print'}
        disabled={off}
        onPress={() => make('print', async () => printDoc(await page()))}
      />
      <BigButton
        half
        variant="ghost"
        title={busy === 'view' ? 'Opening it…' : 'View PDF'}
        disabled={off}
        onPress={() => make('view', async () => viewPdf(await page(), name))}
      />
    </Pair>
  );
}
