/** The keys under which the account keeps the rider's choices about devices. */
export const deviceSettingKeys = {
  ergRampSeconds: 'trainer.ergRampSeconds',
  stallRelease: 'trainer.stallRelease',
  experiencedRider: 'rider.experienced',
  wheelCircumferenceMm: 'wheel.circumferenceMm',
  roleChoices: 'roles.choices',
} as const
