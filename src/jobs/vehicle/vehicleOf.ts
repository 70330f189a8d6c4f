export { takeTrailer, takeTruck } from '../../config/lookups/routeVehicle.ts'
