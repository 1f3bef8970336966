import { known } from '../asker';
import { digest, newKey, type Actions, type Asker, type Host } from '../host';

const tell = (column: 'pushToken' | 'region' | 'farmTypes', host: Host, from: Asker, value: string) => {
  host.db.prepare(`UPDATE phones SET ${column} = ? WHERE id = ?`).run(value, known(from.phone));
  return {};
};

export const phones: Actions<'register' | 'crash' | 'pushToken' | 'setCountry' | 'setFarmTypes' | 'aboutYou'> = {
  register: (host) => {
    const deviceKey = newKey();
    host.db.prepare('INSERT INTO phones (key) VALUES (?)').run(digest(deviceKey));
    return { deviceKey };
  },
  crash: (host, report) => {
    host.db.prepare('INSERT INTO crashes VALUES (?, ?)').run(new Date().toISOString(), JSON.stringify(report));
    return {};
  },
  pushToken: (host, { token }, from) => tell('pushToken', host, from, token),
  setCountry: (host, { region }, from) => tell('region', host, from, region),
  setFarmTypes: (host, { types }, from) => tell('farmTypes', host, from, types),
  aboutYou: (host, { name, phone }, from) => {
    host.db.prepare('UPDATE phones SET name = ?, phone = ? WHERE id = ?').run(name, phone, known(from.phone));
    return {};
  },
};
