/**
 * The rows of each truck, in their order. What the driver did without one counts to the truck before, or else to the
 * first that he took.
 */
export function byTruck<Row extends { assetid: number | null }>(rows: Row[]): Row[][] {
  const trucks = new Map<number, Row[]>()
  let assetid = rows.find((row) => row.assetid)?.assetid ?? 0
  for (const row of rows) {
    assetid = row.assetid || assetid
    trucks.set(assetid, [...(trucks.get(assetid) ?? []), { ...row, assetid }])
  }
  return [...trucks.values()]
}
