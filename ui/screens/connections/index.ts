export { type IntegrationLink, useIntegrationLink } from './use-integration-link.ts'
