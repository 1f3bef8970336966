import type { TextInput } from 'react-native';

export function showEnd(box: TextInput) {
  const area = box as unknown as HTMLTextAreaElement;
  area.scrollTop = area.scrollHeight;
}
