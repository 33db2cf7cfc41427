import { isApiErrorInSession } from '@/api/errors'
import { api } from '@/api/tables/api'
import { guestsOfNewPaper } from '@/papers/widgets/folders/mayBeSeenThere'
import { ignoring } from '@/platform/failures'
import { whileInView } from '@/platform/whileInView'

/** The page doesn't show the project, and a copy keeps it: the next client's letter lay in the former one's file. */
export async function paperPlace(paperId: string): Promise<string> {
  const signal = whileInView(3000)
  const paper = await api.documents.get(paperId, signal).catch(ignoring(isApiErrorInSession))
  return paper?.case ? ` Projekt: „${paper.case.name}“.${await guestsOfNewPaper(paper, signal)}` : ''
}
