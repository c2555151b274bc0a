/** Installs system programs where it may. `packages` maps each command to the Debian package that has it. */
export function ensureCommands(packages: Record<string, string>): void
