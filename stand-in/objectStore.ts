/*
 * Issues signed permissions for one form upload and later checks the posted form against them.
 * `grantUpload` writes an expiry, a key and a size limit into a policy and signs it; the bearer
 * returns both as form fields. `acceptUpload` computes the signature again, reads the limits out
 * of the policy and hands the bytes to `keepUpload`. Grants are not stored, so the policy has to
 * carry whatever the check needs.
 */
import { createHmac, randomBytes } from 'node:crypto'
import { keepUpload } from './files'
import { readForm, sendText, type Handler } from './http'

const accessKeyId = 'stand-in'
/**
 * Drawn anew when the module loads, so grants signed before a restart no longer match.
 */
const secret = randomBytes(20)
const sign = (policy: string) => createHmac('sha1', secret).update(policy).digest('base64')

interface Policy {
  expiration: string
  conditions: [['eq', '$key', string], ['content-length-range', 0, number]]
}

/** Lets its bearer post one file of at most `size` bytes under one name, for as long as it lives. */
export function grantUpload(site: string, key: string, size: number, seconds = 600) {
  const expiration = new Date(Date.now() + seconds * 1000).toISOString()
  const conditions: Policy['conditions'] = [
    ['eq', '$key', key],
    ['content-length-range', 0, size],
  ]
  // The signature covers this base64 text and not the JSON inside, so the form must return it
  // unchanged.
  const policy = Buffer.from(JSON.stringify({ expiration, conditions } satisfies Policy)).toString('base64')
  return {
    upload_url: site,
    object_name: key,
    policy,
    access_key_id: accessKeyId,
    signature: sign(policy),
    access_url: `${site}/${encodeURI(key)}`,
  }
}

/** Takes the form of a granted upload. */
export const acceptUpload: Handler = async (request, response) => {
  const fail = (status: number, code: string, message: string) =>
    sendText(
      response,
      status,
      `<?xml version="1.0" encoding="UTF-8"?><Error><Code>${code}</Code><Message>${message}</Message></Error>`,
      'application/xml',
    )

  const form = await readForm(request).catch(() => undefined)
  if (!form) return fail(400, 'MalformedPOSTRequest', 'The body is not a multipart form.')
  const file = form.get('file')
  const policy = String(form.get('policy'))
  // A `file` sent as plain text arrives as a string, not a Blob, and is refused like one with
  // fields after it.
  if (!(file instanceof Blob) || [...form.keys()].at(-1) !== 'file') {
    return fail(400, 'InvalidArgument', 'The file must be the last field of the form.')
  }
  if (form.get('OSSAccessKeyId') !== accessKeyId || form.get('signature') !== sign(policy)) {
    return fail(403, 'SignatureDoesNotMatch', 'The signature does not match the policy.')
  }
  // Parsed only once the signature has matched, because the destructuring below relies on the
  // shape that `grantUpload` wrote.
  const { expiration, conditions }: Policy = JSON.parse(Buffer.from(policy, 'base64').toString())
  const [[, , key], [, , size]] = conditions
  if (Date.now() > Date.parse(expiration)) {
    return fail(403, 'AccessDenied', 'Invalid according to Policy: Policy expired.')
  }
  if (form.get('key') !== key) return fail(403, 'AccessDenied', 'Invalid according to Policy: key.')
  if (file.size > size) return fail(400, 'EntityTooLarge', 'The file is larger than the policy allows.')

  keepUpload(`/${key}`, Buffer.from(await file.arrayBuffer()))
  response.writeHead(form.get('success_action_status') === '200' ? 200 : 204).end()
}
