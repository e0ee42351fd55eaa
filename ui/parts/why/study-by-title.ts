import type { Study } from './why-model.ts'

/** A study that is found by its title: a number of it that nobody has checked could lead to another one. */
export function studyByTitle(cite: string, title: string, journal: string): Study {
  return {
    cite,
    title,
    journal,
    url: `https://pubmed.ncbi.nlm.nih.gov/?${new URLSearchParams({ term: title })}`,
  }
}
