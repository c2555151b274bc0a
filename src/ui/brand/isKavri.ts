/** Whether a brand name is the product's own, or none at all. */
export function isKavri(name: string): boolean {
  return ['', 'kavri'].includes(name.trim().toLowerCase())
}
