/** What others have written and a user has yet to read: in its field as he begins to type there, or in a message. */
export default class UnseenEntries {
  /** By part. */
  private readonly texts = new Map<string, string>();

  has(part: string, text?: string): boolean {
    return text !== undefined && this.texts.get(part) === text;
  }

  note(part: string, text: string): void {
    this.texts.set(part, text);
  }

  see(part: string, text: string): void {
    if (this.has(part, text)) this.texts.delete(part);
  }

  hear(message: string): void {
    for (const [part, text] of this.texts) if (message.includes(`“${text}”`)) this.texts.delete(part);
  }

  replace(part: string): void {
    this.texts.delete(part);
  }
}
