import { newId } from "../bytes";
import { Table } from "../database";
import { ask } from "../dialogs";
import { element } from "../ui/element";

type Failure = ((error: unknown) => void) | null;

const CANCELLED = 6;

/** A browser has no address book, so the container keeps one. */
const book = new Table<object>("contacts");

export class Contact {
  id?: string;
  displayName?: string;

  constructor(fields: object = {}) {
    Object.assign(this, fields);
  }

  save(success?: ((saved: Contact) => void) | null, failure?: Failure): void {
    this.id ??= newId();
    book.put(this.id, JSON.parse(JSON.stringify(this))).then(() => success?.(this), failure ?? reportError);
  }
}

export const contacts = {
  create: (fields?: object): Contact => new Contact(fields),

  /** Searches the named fields ("*" for all) for the filter's text; without `multiple` the first match is enough. */
  find(
    fields: string[],
    success: (found: Contact[]) => void,
    failure?: Failure,
    options?: { filter?: string; multiple?: boolean } | null,
  ): void {
    const filter = options?.filter?.toLowerCase() ?? "";
    const matches = (contact: Contact) =>
      Object.entries(contact).some(
        ([name, value]) =>
          (fields.includes("*") || fields.includes(name)) && textOf(value).toLowerCase().includes(filter),
      );
    readAll().then(
      (all) => success(all.filter(matches).slice(0, options?.multiple ? undefined : 1)),
      failure ?? reportError,
    );
  },

  pickContact(success: (picked: Contact) => void, failure?: Failure): void {
    pick().then((picked) => (picked ? success(picked) : failure?.({ code: CANCELLED })), failure ?? reportError);
  },
};

const readAll = async () => (await book.values()).map((fields) => new Contact(fields));

const textOf = (value: unknown): string =>
  typeof value === "object"
    ? Object.values(value ?? {})
        .map(textOf)
        .join(" ")
    : String(value);

const labelOf = ({ id, displayName, ...others }: Contact) => displayName || textOf(others);

async function pick(): Promise<Contact | undefined> {
  const all = await readAll();
  const list = element("select", { ariaLabel: "Contact" }, ...all.map((contact) => new Option(labelOf(contact))));
  return (await ask("", "Choose a contact", ["OK", "Cancel"], list)) === 1 ? all[list.selectedIndex] : undefined;
}
