// Each picture by itself: the package's own index would put thousands of them into the app.
import { BarnIcon } from 'phosphor-react-native/src/icons/Barn';
import { BookOpenIcon } from 'phosphor-react-native/src/icons/BookOpen';
import { CalculatorIcon } from 'phosphor-react-native/src/icons/Calculator';
import { CalendarBlankIcon } from 'phosphor-react-native/src/icons/CalendarBlank';
import { CalendarDotsIcon } from 'phosphor-react-native/src/icons/CalendarDots';
import { CameraIcon } from 'phosphor-react-native/src/icons/Camera';
import { ChatCircleTextIcon } from 'phosphor-react-native/src/icons/ChatCircleText';
import { CheckIcon } from 'phosphor-react-native/src/icons/Check';
import { ClipboardTextIcon } from 'phosphor-react-native/src/icons/ClipboardText';
import { ClockIcon } from 'phosphor-react-native/src/icons/Clock';
import { CloudIcon } from 'phosphor-react-native/src/icons/Cloud';
import { CowIcon } from 'phosphor-react-native/src/icons/Cow';
import { CurrencyGbpIcon } from 'phosphor-react-native/src/icons/CurrencyGbp';
import { DeviceMobileIcon } from 'phosphor-react-native/src/icons/DeviceMobile';
import { EnvelopeIcon } from 'phosphor-react-native/src/icons/Envelope';
import { FileTextIcon } from 'phosphor-react-native/src/icons/FileText';
import { FolderIcon } from 'phosphor-react-native/src/icons/Folder';
import { HandshakeIcon } from 'phosphor-react-native/src/icons/Handshake';
import { HouseIcon } from 'phosphor-react-native/src/icons/House';
import { IdentificationCardIcon } from 'phosphor-react-native/src/icons/IdentificationCard';
import { InvoiceIcon } from 'phosphor-react-native/src/icons/Invoice';
import { ListChecksIcon } from 'phosphor-react-native/src/icons/ListChecks';
import { MagnifyingGlassIcon } from 'phosphor-react-native/src/icons/MagnifyingGlass';
import { MicrophoneIcon } from 'phosphor-react-native/src/icons/Microphone';
import { PillIcon } from 'phosphor-react-native/src/icons/Pill';
import { PlusIcon } from 'phosphor-react-native/src/icons/Plus';
import { ReceiptIcon } from 'phosphor-react-native/src/icons/Receipt';
import { ScalesIcon } from 'phosphor-react-native/src/icons/Scales';
import { SignpostIcon } from 'phosphor-react-native/src/icons/Signpost';
import { SyringeIcon } from 'phosphor-react-native/src/icons/Syringe';
import { TractorIcon } from 'phosphor-react-native/src/icons/Tractor';
import { TrayArrowDownIcon } from 'phosphor-react-native/src/icons/TrayArrowDown';
import { XIcon } from 'phosphor-react-native/src/icons/X';
import { useColorScheme, type ColorValue } from 'react-native';
import Svg, { Circle, Path } from 'react-native-svg';
import { PATHS, type Drawing } from './iconPaths';
import { colors } from './theme';

export { PATHS };

const PUBLISHED = {
  farm: HouseIcon,
  cow: CowIcon,
  pound: CurrencyGbpIcon,
  clipboard: ClipboardTextIcon,
  syringe: SyringeIcon,
  receipt: ReceiptIcon,
  calendar: CalendarBlankIcon,
  mic: MicrophoneIcon,
  camera: CameraIcon,
  barn: BarnIcon,
  handshake: HandshakeIcon,
  tovo: ChatCircleTextIcon,
  scale: ScalesIcon,
  ledger: BookOpenIcon,
  invoice: InvoiceIcon,
  envelope: EnvelopeIcon,
  passport: IdentificationCardIcon,
  tractor: TractorIcon,
  clock: ClockIcon,
  rota: CalendarDotsIcon,
  signpost: SignpostIcon,
  checklist: ListChecksIcon,
  folder: FolderIcon,
  calculator: CalculatorIcon,
  bottle: PillIcon,
  document: FileTextIcon,
  phone: DeviceMobileIcon,
  cloud: CloudIcon,
  tick: CheckIcon,
  search: MagnifyingGlassIcon,
  cross: XIcon,
  plus: PlusIcon,
  import: TrayArrowDownIcon,
};

export type IconName = keyof typeof PUBLISHED | keyof typeof PATHS;

export const ICON_NAMES = [...Object.keys(PUBLISHED), ...Object.keys(PATHS)] as IconName[];

type Props = { name: IconName; size?: number; color?: ColorValue; strokeWidth?: number };

/** The picture of a subject. A name that has none draws nothing. */
export function Icon({ name, size = 24, color = colors.ink, strokeWidth = 1.5 }: Props) {
  const dark = useColorScheme() === 'dark';
  const ink = typeof color === 'string' ? color : variant(color, dark);
  const Published = (PUBLISHED as Partial<Record<string, typeof CowIcon>>)[name];
  if (Published) return <Published size={size} color={ink} />;
  const drawing = (PATHS as Partial<Record<string, Drawing>>)[name];
  if (!drawing) return null;
  const line = { stroke: ink, strokeWidth: Math.min(strokeWidth, 1.6) };
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
      {drawing.circles?.map(([cx, cy, r]) => (
        <Circle key={`${cx} ${cy} ${r}`} cx={cx} cy={cy} r={r} {...line} />
      ))}
      {drawing.d.map((d) => (
        <Path key={d} d={d} {...line} strokeLinecap="round" strokeLinejoin="round" />
      ))}
    </Svg>
  );
}

/** A phone may hand over one colour for light mode and one for dark. */
function variant(color: ColorValue, dark: boolean) {
  const { dynamic } = (color ?? {}) as { dynamic?: { light?: unknown; dark?: unknown } };
  const found = dark ? dynamic?.dark : dynamic?.light;
  return typeof found === 'string' ? found : colors.ink;
}
