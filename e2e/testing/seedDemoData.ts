/*
 * Starts a server on the run's demo folder and stops it again, which leaves there the data that
 * each test copies.
 */
import { startServer } from '@vandrel/local-server'
import { runFolders } from './runFolders'

export default async function seedDemoData() {
  const server = await startServer({ data: runFolders.demoData, client: runFolders.client })
  await server.stop()
}
