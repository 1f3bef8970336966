/** Holds each browser and test variant to the phone's: whatever the app can call on one is there on all. */
type Same<Phone, Other extends Phone> = Other;

export type Faces = [
  Same<typeof import('./appState'), typeof import('./appState.node')>,
  Same<typeof import('./build'), typeof import('./build.web')>,
  Same<typeof import('./build'), typeof import('./build.node')>,
  Same<typeof import('./clipboard'), typeof import('./clipboard.node')>,
  Same<typeof import('./CodeCamera'), typeof import('./CodeCamera.web')>,
  Same<typeof import('./CodeCamera'), typeof import('./CodeCamera.node')>,
  Same<typeof import('./dialogBox'), typeof import('./dialogBox.web')>,
  Same<typeof import('./dialogBox'), typeof import('./dialogBox.node')>,
  Same<typeof import('./errors'), typeof import('./errors.web')>,
  Same<typeof import('./errors'), typeof import('./errors.node')>,
  Same<typeof import('./files'), typeof import('./files.web')>,
  Same<typeof import('./files'), typeof import('./files.node')>,
  Same<typeof import('./links'), typeof import('./links.web')>,
  Same<typeof import('./links'), typeof import('./links.node')>,
  Same<typeof import('./notify'), typeof import('./notify.web')>,
  Same<typeof import('./notify'), typeof import('./notify.node')>,
  Same<typeof import('./secrets'), typeof import('./secrets.web')>,
  Same<typeof import('./secrets'), typeof import('./secrets.node')>,
  Same<typeof import('./share'), typeof import('./share.web')>,
  Same<typeof import('./share'), typeof import('./share.node')>,
  Same<typeof import('./sqlite'), typeof import('./sqlite.web')>,
  Same<typeof import('./sqlite'), typeof import('./sqlite.node')>,
  Same<typeof import('./vibrate'), typeof import('./vibrate.node')>,
];
