import { save } from '@/lib/store/db';
import { recordBirth, recordDeath } from '@/lib/store/herd/animals';

// Opens the farm of TAVREL_HOME and saves a calf's birth and death together, over and over, until it is killed.
const [dob, date] = ['2027-01-01', '2027-01-02'];
process.stdout.write('writing');
for (;;)
  await save(async (db) => {
    const calf = await recordBirth({ calfTag: '', damTag: '', species: 'cattle', sex: 'male', dob }, db);
    await recordDeath({ animalId: calf.id, date }, db);
  });
