// Points are latitude and longitude, as everywhere in the app.
export const points = (text) => text.split(',').map((point) => point.trim().split(/\s+/).map(Number))

export function distanceToEdge([lat, lon], [lat1, lon1], [lat2, lon2]) {
  const narrowing = Math.cos((lat * Math.PI) / 180)
  const [x, y, dx, dy] = [(lon - lon1) * narrowing, lat - lat1, (lon2 - lon1) * narrowing, lat2 - lat1]
  const share = Math.min(1, Math.max(0, (x * dx + y * dy) / (dx * dx + dy * dy || 1)))
  return Math.hypot(x - share * dx, y - share * dy)
}
