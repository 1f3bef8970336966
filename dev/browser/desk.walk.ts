import { expect, test } from 'vitest';
import { appWithHost, cutSignal, goBack, picture, press, shown, shownExactly } from './app';
import { barriers } from './axe';
import { filmOfCodes, filmOfScreen } from './film';

const app = appWithHost({}, { args: () => filmOfCodes([]) });
const camera = { context: { permissions: ['camera'] } };

test('a phone signs a computer in by the code on its screen, and out again', async () => {
  const phone = await app.open('/your-data', camera);
  await press(phone, 'Turn on cloud backup');
  await shown(phone, /This code opens everything/);
  const computer = await phone
    .context()
    .browser()!
    .newPage({ viewport: { width: 1280, height: 800 } });
  await computer.goto(`${app.running.url}/desk`);
  await computer.route('**/desk', (route) => route.fulfill({ status: 204 })); // it stands still for its picture
  await picture(computer, 'desk-page');
  await filmOfScreen(phone, computer.getByRole('img', { name: 'Sign-in code' }));

  await phone.goto('/desk');
  await shownExactly(phone, 'None yet.');
  await picture(phone, 'desk');
  await press(phone, 'Scan the code');
  await shown(phone, 'The computer is signed in to Tavrel farm.');
  await shownExactly(phone, 'Computer');
  await computer.unroute('**/desk');
  await computer.goto(`${app.running.url}/desk`);
  await computer.getByText('Signed in to Tavrel farm').waitFor();

  await phone.getByLabel('Email').fill('Jo@hillside-accounts.example');
  await phone.getByLabel('Email').press('Enter');
  await shownExactly(phone, 'jo@hillside-accounts.example');
  expect(await barriers(phone)).toEqual([]);
  await picture(phone, 'desk-in');
  await phone.setViewportSize({ width: 360, height: 640 });
  await phone.getByText('Computers signed in').scrollIntoViewIfNeeded();
  await picture(phone, 'desk-360');
  const large = await phone.addStyleTag({ content: 'html { text-size-adjust: 200% }' });
  await picture(phone, 'desk-200');
  await phone.getByLabel('Email').scrollIntoViewIfNeeded();
  await picture(phone, 'desk-200-email');
  await large.evaluate((style) => (style as Element).remove());

  await cutSignal(phone);
  await press(phone, 'Sign out Computer');
  await shown(phone, 'It may still be signed in');
  await picture(phone, 'desk-still-in');
  await press(phone, 'OK');
  await phone.getByLabel('Email').fill('vet@hillside.example');
  await phone.getByLabel('Email').press('Enter');
  await shown(phone, 'No signal. Try again when you have bars.');
  await press(phone, 'OK');
  expect(await phone.getByLabel('Email').inputValue()).toBe('vet@hillside.example');
  await cutSignal(phone, false);
  await press(phone, 'Sign out Computer');
  await shownExactly(phone, 'None yet.');
  await computer.getByText('This computer isn’t signed in').waitFor();
  await picture(computer, 'desk-page-out');
  await computer.getByText('Show a new code').click();
  await computer.getByRole('img', { name: 'Sign-in code' }).waitFor();
  await computer.close();
});

test('Back closes the camera and not the screen; where it was refused, the way on is said', async () => {
  await filmOfCodes(['NO SIGN-IN CODE']);
  const phone = await app.open('/farm-settings', camera);
  await press(phone, /^Use on a computer/);
  await phone.getByLabel('Email').fill('jo@');
  await press(phone, 'Scan the code');
  await shown(phone, 'Point at the code on the computer screen');
  await phone.locator('video').waitFor();
  await picture(phone, 'desk-scanner');
  await phone.goBack();
  await shown(phone, 'Sign a computer in');
  expect(await phone.getByLabel('Email').inputValue()).toBe('jo@');

  const refused = await app.open('/desk', { context: { permissions: [] } });
  await press(refused, 'Scan the code');
  await shown(refused, /The camera is turned off for Tavrel/);
  await picture(refused, 'desk-refused');
  await goBack(refused);
  await shown(refused, 'Sign a computer in');
});
