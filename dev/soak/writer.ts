import { save } from '@/lib/store/db';
import { recordDeath } from '@/lib/store/herd/animals';
import { recordBirth } from '@/lib/store/herd/births';

// Opens the farm of TAVREL_HOME and saves a calf's birth and death together, over and over, until it is killed or whoever
// started it is gone.
const [dob, date] = ['2027-01-01', '2027-01-02'];
const starter = process.ppid;
process.stdout.write('writing');
while (process.ppid === starter)
  await save(async (db) => {
    const calf = await recordBirth({ calfTag: '', damTag: '', species: 'cattle', sex: 'male', dob }, db);
    await recordDeath({ animalId: calf.id, date }, db);
  });
