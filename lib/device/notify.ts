import * as phone from 'expo-notifications';
import { defineTask } from 'expo-task-manager';
import { Platform } from 'react-native';

/** `id` lets a later notice replace an earlier one; `category` names the buttons that it shows. */
export type Notice = { id?: string; title: string; body: string; category?: string; data?: Record<string, unknown> };

export type Scheduled = Notice & { id: string };

/** A button under a notice. Only one that `opens` brings the app to the front; `reply` adds a box to type in. */
export type NoticeButton = { id: string; title: string; opens?: boolean; reply?: { send: string; hint: string } };

/**
 * What the farmer did with a notice. Without a `button` they pressed the notice itself. A phone may hand one press over
 * again, even the next time the app is opened: its `id` is the same then.
 */
export type Press = { id: string; notice: Scheduled; button?: string; text?: string };

/** Shows notices that arrive while the app is open as a banner and in the list, without a sound or a badge. */
export const showWhileOpen = () =>
  phone.setNotificationHandler({
    handleNotification: async () => ({
      shouldShowBanner: true,
      shouldShowList: true,
      shouldPlaySound: false,
      shouldSetBadge: false,
    }),
  });

/** Whether the phone lets the app show notices. */
export const mayNotify = async () => (await phone.getPermissionsAsync()).granted;

/** Asks the farmer, unless they have said yes before; a phone asks only once or twice and then keeps its answer. */
export async function askToNotify() {
  await makeChannel(); // Android shows no question before there is one
  return (await mayNotify()) || (await phone.requestPermissionsAsync()).granted;
}

export const setButtons = async (category: string, buttons: readonly NoticeButton[]) =>
  void (await phone.setNotificationCategoryAsync(
    category,
    buttons.map(({ id, title, opens = false, reply }) => ({
      identifier: id,
      buttonTitle: title,
      textInput: reply && { submitButtonTitle: reply.send, placeholder: reply.hint },
      options: { opensAppToForeground: opens },
    })),
  ));

export const notifyNow = (notice: Notice) => send(notice, { channelId: CHANNEL });

/** Shows the notice at that moment, or after so many seconds, also when the app is closed by then. */
export const schedule = (notice: Notice, when: Date | number) =>
  send(
    notice,
    typeof when === 'number'
      ? { type: phone.SchedulableTriggerInputTypes.TIME_INTERVAL, seconds: when, channelId: CHANNEL }
      : { type: phone.SchedulableTriggerInputTypes.DATE, date: when, channelId: CHANNEL },
  );

export const scheduled = async () => (await phone.getAllScheduledNotificationsAsync()).map(read);
export const cancelNotice = (id: string) => phone.cancelScheduledNotificationAsync(id);
export const cancelAllNotices = () => phone.cancelAllScheduledNotificationsAsync();

/** Takes away a notice that is shown: Android leaves one standing whose button was pressed. */
export const dismissNotice = (id: string) => phone.dismissNotificationAsync(id).catch(() => {});

/** The phone's address for notices that the service host sends. */
export const pushToken = async (projectId: string) => (await phone.getExpoPushTokenAsync({ projectId })).data;

/**
 * Hands over every press of a notice or of its buttons, once while the app runs: also the one that started the app, and
 * on Android one that starts it without a screen. That only works when called as the app's code loads, outside any
 * component.
 */
export function listenForActions(act: (press: Press) => Promise<unknown>) {
  const heard = new Map<string, Promise<unknown>>();
  // Android ends an app without a screen as soon as its task does, so whoever hears of a press waits for the one work.
  const hear = (response: phone.NotificationResponse) => {
    const { date, request } = response.notification;
    const id = `${request.identifier} ${date} ${response.actionIdentifier}`;
    const work = heard.get(id) ?? answer(id, response);
    heard.set(id, work);
    return work;
  };
  const answer = async (id: string, { actionIdentifier, notification, userText }: phone.NotificationResponse) => {
    const { request } = notification;
    const button = actionIdentifier === phone.DEFAULT_ACTION_IDENTIFIER ? undefined : actionIdentifier;
    await act({ id, notice: read(request), button, text: userText });
  };
  if (Platform.OS === 'android') {
    defineTask<phone.NotificationTaskPayload>(TASK, async ({ data }) => {
      if ('actionIdentifier' in data) await hear(data as phone.NotificationResponse);
    });
    phone.registerTaskAsync(TASK).catch(() => {}); // without it buttons still work while the app runs
  }
  phone.addNotificationResponseReceivedListener((response) => void hear(response));
  const first = phone.getLastNotificationResponse();
  if (first) void hear(first);
}

const CHANNEL = 'reminders';
const TASK = 'notice-buttons';

async function makeChannel() {
  if (Platform.OS !== 'android') return;
  await phone.setNotificationChannelAsync(CHANNEL, {
    name: 'Reminders',
    importance: phone.AndroidImportance.HIGH,
  });
}

async function send({ id, title, body, category, data }: Notice, trigger: phone.NotificationTriggerInput) {
  await makeChannel();
  const content = { title, body, data, categoryIdentifier: category };
  await phone.scheduleNotificationAsync({ identifier: id, content, trigger });
}

const read = ({ identifier, content }: phone.NotificationRequest): Scheduled => ({
  id: identifier,
  title: content.title ?? '',
  body: content.body ?? '',
  category: content.categoryIdentifier ?? undefined,
  data: content.data ?? unread(content),
});

/** Android hands its background task the data as text that nobody has read yet. */
function unread(content: phone.NotificationContent & { dataString?: string }): Notice['data'] {
  try {
    return content.dataString ? JSON.parse(content.dataString) : undefined;
  } catch {
    return undefined;
  }
}
