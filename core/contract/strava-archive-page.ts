/** Where Strava's riders ask for the archive of their account. */
export const stravaArchivePage = new URL('https://www.strava.com/athlete/download_my_account')
