/** The part of its duration from which a title counts as watched. */
export const WATCHED_AT = 0.9
