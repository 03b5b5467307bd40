/** At most once in so many milliseconds a screen of this add-on follows what is written. */
export const screenPeriod = 150;
