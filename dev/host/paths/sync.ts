import type { Action } from '@/lib/link/actions';
import { bcms } from '../actions/bcms';
import { bills } from '../actions/bills';
import { farmLook } from '../actions/farmLook';
import { farmRecords } from '../actions/farmRecords';
import { farms } from '../actions/farms';
import { jobs } from '../actions/jobs';
import { landFacts } from '../actions/landFacts';
import { medicines } from '../actions/medicines';
import { parcels } from '../actions/parcels';
import { phones } from '../actions/phones';
import { referrals } from '../actions/referrals';
import { satellite } from '../actions/satellite';
import { settings } from '../actions/settings';
import { staff } from '../actions/staff';
import { support } from '../actions/support';
import { weather } from '../actions/weather';
import type { Actions, Answer } from '../host';
import { notPlayed } from '../play';

const ACTIONS: Actions<Action> = {
  ...bcms,
  ...bills,
  ...farmLook,
  ...farmRecords,
  ...farms,
  ...jobs,
  ...landFacts,
  ...medicines,
  ...parcels,
  ...phones,
  ...referrals,
  ...satellite,
  ...settings,
  ...staff,
  ...support,
  ...weather,
};

/** Actions that a phone may ask without being on a farm. */
export const FARMLESS = new Set<string>([
  'register',
  'crash',
  'create',
  'testHerd',
  'pushToken',
  'aboutYou',
  'setCountry',
  'setFarmTypes',
  'medicineInfo',
  'fieldAt',
  'rpaParcels',
  'parcelsFromFile',
  'weather',
  'fieldFacts',
  'satLatest',
  'fieldGreen',
  'workerJoin',
  'workerLeave',
  'workerShifts',
  'workerAddShift',
  'workerDeleteShift',
] satisfies Action[]);

export function actionOf({ action }: { action?: unknown }): Action {
  if (typeof action === 'string' && Object.hasOwn(ACTIONS, action)) return action as Action;
  return notPlayed(`"${String(action)}"`);
}

export const sync: Answer = (host, body, from) => {
  const answer = ACTIONS[actionOf(body)] as Answer;
  return answer(host, body, from);
};
