import { isWithBcms, type RegionPack } from '@/lib/base/regions';

/** How a calf's registration is spoken of: by its passport, where the region has them. */
export function registration(region: RegionPack) {
  const { cattleRegister: register, passportDays: days } = region.livestock;
  const how = isWithBcms(region)
    ? "Tell BCMS copies the calf's details and opens CTS Online, ready to paste. Then mark it done here."
    : "Copy the calf's details for them, then mark it done here.";
  const todo = `Register the birth with ${register} within ${days} days. ${how}`;
  return region.features.passports
    ? {
        todo,
        heading: 'Passport to sort',
        done: 'Mark passport applied',
        clock: 'passport clock',
        needsBreed: `${register} need the calf’s breed for the passport.`,
      }
    : {
        todo,
        heading: 'Birth to register',
        done: 'Mark birth registered',
        clock: 'registration clock',
        needsBreed: `${register} need the calf’s breed to register it.`,
      };
}
