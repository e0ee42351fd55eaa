/*
 * Turns a citation and its bare DOI, beginning with "10.", into a Study that links through the DOI
 * resolver.
 */
import type { Study } from './why-model.ts'

export function studyByDoi(cite: string, title: string, journal: string, doi: string): Study {
  return { cite, title, journal, url: `https://doi.org/${doi}` }
}
