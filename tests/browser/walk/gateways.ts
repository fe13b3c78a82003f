import type { Answer, Service } from "./Network";

const mapped = (headers: Record<string, string> = {}, change: (text: string) => string) =>
  Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, change(value)]));

/** What companies put between a page and a service. */
const gateways = {
  /** The headers with the new ETags of changed entities get lost. */
  dropETags(service: Service): Service {
    return {
      handle(request) {
        const { headers = {}, body, ...answer }: Answer = service.handle(request);
        const { ETag: _, ...others } = headers;
        return { ...answer, headers: others, body: body?.replace(/^ETag: .*\r\n/gm, "") };
      },
    };
  },

  /** An entity gets another ETag with each answer, though nobody has changed it. */
  renewETags(service: Service): Service {
    let answers = 0;
    const renew = (text: string) =>
      text.replace(/W\/(\\?")(\d+)(\\?")/g, (_, start, version, end) => `W/${start}${version}.${++answers}${end}`);
    const restore = (text: string) => text.replace(/W\/"(\d+)\.\d+"/g, 'W/"$1"');
    return {
      handle({ headers, body, ...request }) {
        const answer: Answer = service.handle({ ...request, headers: mapped(headers, restore), body: restore(body) });
        return { ...answer, headers: mapped(answer.headers, renew), body: answer.body && renew(answer.body) };
      },
    };
  },
};

export default gateways;
