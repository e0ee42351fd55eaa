import { openAccountDatabase } from '../database/open-database.ts'
import { countUp } from './count-up.ts'

const [path = '', rounds] = process.argv.slice(2)
const db = openAccountDatabase(path)
process.stdout.write('counting\n')
await countUp(db, Number(rounds))
await db.close()
