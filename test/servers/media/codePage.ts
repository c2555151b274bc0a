import type { ServerResponse } from 'node:http'

/** Where a person types the code that a television shows. */
export function sendCodePage(response: ServerResponse, title: string, line = ''): void {
  response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(
    `<!doctype html><title>${title}</title><meta name="viewport" content="width=device-width">
<h1>${title}</h1><p role="status">${line}</p>
<form method="post"><label>Code <input name="code" autocomplete="off"></label> <button>Link</button></form>`,
  )
}
