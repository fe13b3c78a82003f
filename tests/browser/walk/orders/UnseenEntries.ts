import type { Answer } from "../Network";

const isConflict = ({ status, body }: Answer) => /HTTP\/1\.1 (412|428)/.test(`HTTP/1.1 ${status}\n${body}`);

/**
 * What others have written since a user was shown the field, or told that a request has failed. Who is told of a conflict isn't
 * told of a value: his next save is meant to replace whatever the page finds when it reads anew for that.
 */
export default class UnseenEntries {
  /** By part. */
  private readonly texts = new Map<string, string>();
  /** He has been told of a conflict, and the page has yet to read anew. */
  private isToldOfNext = false;

  has(part: string, text?: string): boolean {
    return text !== undefined && this.texts.get(part) === text;
  }

  note(part: string, text: string): void {
    this.texts.set(part, text);
  }

  see(part: string, text: string): void {
    if (this.has(part, text)) this.texts.delete(part);
  }

  /** A message may name what the next save replaces. */
  hear(message: string): void {
    for (const [part, text] of this.texts) if (message.includes(`“${text}”`)) this.texts.delete(part);
  }

  replace(part: string): void {
    this.texts.delete(part);
  }

  hearOfFailure(answer: Answer): void {
    this.texts.clear();
    this.isToldOfNext = isConflict(answer);
  }

  /** The service has answered one of his requests. */
  follow(request: string, { body = "" }: Answer): void {
    if (!this.isToldOfNext || !/^GET /m.test(request)) return;
    this.isToldOfNext = false;
    if (/^(POST|MERGE|PUT|PATCH|DELETE) /m.test(request)) return;
    for (const [part, text] of this.texts) if (body.includes(`"${text}"`)) this.texts.delete(part);
  }
}
