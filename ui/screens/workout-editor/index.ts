export { CustomizeRoute } from './CustomizeRoute.tsx'
