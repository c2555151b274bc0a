/** What a note or report tells, by lower-camel names with the unit as suffix. */
export type Facts = Record<string, string | number | boolean | null | undefined>
