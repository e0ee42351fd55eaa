import { expect, it, vi } from 'vitest'
import { ApiError } from '#core/contract/client/api-client.ts'
import type { ProblemReport } from '#core/contract/records/activity-records.ts'
import { createSupportReports } from './support-reports.ts'

const report: ProblemReport = {
  id: 'prb_1',
  where: 'devices',
  installId: 'somebody-else',
  app: { version: '1.0.0', platform: 'macos' },
  devices: [],
  records: { dropouts: [], stalls: [] },
  byteLog: { gzipBase64: '', entries: 0 },
}

function reports() {
  const signedIn = { 'problems.report': vi.fn(async () => ({ id: 'prb_1' })) }
  const anonymous = { 'problems.reportSignedOut': vi.fn(async () => ({ id: 'prb_1' })) }
  const appLog = vi.fn(async () => ({ gzipBase64: 'AAAA', bytes: 3 }))
  const support = createSupportReports({
    signedIn: () => signedIn,
    anonymous,
    installId: 'ins_12345',
    appLog,
  })
  return {
    support,
    signedIn: signedIn['problems.report'],
    anonymous: anonymous['problems.reportSignedOut'],
    appLog,
  }
}

it('adds this installation and the log, whatever the page says of them', async () => {
  const { support, signedIn } = reports()
  await support.send(report)
  expect(signedIn).toHaveBeenCalledWith({
    body: { ...report, installId: 'ins_12345', appLog: { gzipBase64: 'AAAA', bytes: 3 } },
  })
})

it('sends without the session when the server no longer takes it, and without a log that cannot be read', async () => {
  const { support, signedIn, anonymous, appLog } = reports()
  appLog.mockRejectedValue(new Error('no log'))
  signedIn.mockRejectedValue(new ApiError(401, 'unauthorized', 'Sign in again.'))
  expect(await support.send(report)).toEqual({ id: 'prb_1' })
  expect(anonymous).toHaveBeenCalledWith({ body: { ...report, installId: 'ins_12345' } })
})

it('says in words what is wrong', async () => {
  const { support, signedIn } = reports()
  signedIn.mockRejectedValue(new ApiError(429, 'rate_limited', 'Slow down.'))
  await expect(support.send(report)).rejects.toThrow('Too many reports in the last hour. Try again later.')
})
