/*
 * Sends picture jobs through the service's proxy and reads how picture and video jobs are getting
 * on. Each call goes through `bailianRequest`, which unwraps the relayed answer and turns failures
 * into an `ApiError`. The callers then look for their values in several places, because answers
 * are shaped differently.
 */
import { apiClient, ApiError } from '@/service/http'
import { jobState } from '@/service/jobState'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'

// The model platform that makes pictures. Only the service talks to it; it relays these requests.

/** Answers the platform's own body. */
async function bailianRequest(method: 'GET' | 'POST', path: string, body: Fields = {}, extra: Fields = {}) {
  // The body travels as a JSON text inside the request, "{}" for a GET. `extra` comes last and
  // would replace a field of the same name.
  const request = { method, path, body: JSON.stringify(body), ...extra }
  const { code, msg, data } = await apiClient.post('Bailian.Proxy', request, { silent: true })
  if (code !== 200) throw new ApiError(msg || '百炼API请求失败', { ret: code })
  const relayed = asRecord(data)
  if (!Object.keys(relayed).length) throw new ApiError('后端代理返回数据为空')
  const inner = asRecord(relayed.data)
  // The platform's body may be wrapped in `data` or lie beside `http_code`; an empty `data` counts
  // as not wrapped.
  const answer = Object.keys(inner).length ? inner : relayed
  const status = asNumber(relayed.http_code)
  // The proxy can answer 200 while the platform has refused: an `http_code` of 429 is thrown here
  // with `ret` 429. Without a code the answer passes.
  if (status && (status < 200 || status > 299)) {
    const reason = asText(answer.message) || asText(answer.msg) || `百炼API返回错误 HTTP ${status}`
    throw new ApiError(reason, { ret: status })
  }
  return answer
}

/** Answers the id of the accepted job. */
export async function bailianTextToImage(prompt: string): Promise<string> {
  const body = {
    model: 'wan2.2-t2i-flash',
    input: { prompt },
    parameters: { size: '1024*1024', n: 1, prompt_extend: true, watermark: false },
  }
  const headers = JSON.stringify({ 'X-DashScope-Async': 'enable' })
  const path = '/api/v1/services/aigc/text2image/image-synthesis'
  const answer = await bailianRequest('POST', path, body, { headers })
  const id = asText(asRecord(answer.output).task_id) || asText(answer.task_id)
  if (!id) throw new ApiError('图片生成任务创建失败')
  return id
}

const taskOf = (id: string) => bailianRequest('GET', `/api/v1/tasks/${encodeURIComponent(id)}`)

function picturesIn(answer: Fields): string[] {
  const output = asRecord(answer.output)
  const contents = rowsOf(output.choices ?? answer.choices).flatMap(({ message }) =>
    rowsOf(asRecord(message).content),
  )
  const inChoices = contents.map(({ image }) => asText(image)).filter(Boolean)
  if (inChoices.length) return inChoices
  const results = answer.results ?? output.results
  // A list of results, even an empty one, rules out `output.url`, which is read only when there is
  // no list at all.
  const urls = results ? rowsOf(results).map(({ url }) => url) : [output.url]
  return urls.map(asText).filter(Boolean)
}

/** How far a picture is. Rejects when nobody could tell. */
export async function bailianImageTaskStatus(id: string) {
  const answer = await taskOf(id)
  const state = jobState(answer.task_status || asRecord(answer.output).task_status)
  // `done` may come with an empty list, so callers can't count on a picture.
  return { state, urls: state === 'done' ? picturesIn(answer) : [] }
}

export async function bailianVideoTaskStatus(id: string) {
  const answer = await taskOf(id)
  const [output, nested] = [asRecord(answer.output), asRecord(asRecord(answer.data).output)]
  // Each field is looked up on its own, so the state may come from one place and the address from
  // another. An empty text falls through to the next place.
  const find = (field: string) => asText(output[field]) || asText(nested[field]) || asText(answer[field])
  return { state: jobState(find('task_status')), url: find('video_url'), message: find('message') }
}
