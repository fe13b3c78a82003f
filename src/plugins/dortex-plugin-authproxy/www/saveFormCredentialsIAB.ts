// Runs in the pages of the in-app browser: fills the login form from the vault and offers to save what is submitted.
// Its other half is FormCredentials.

export interface FormMessage {
  actionId: string;
  formName?: string;
  value?: string | null;
}

/** The globals through which the app reaches this script. */
interface Page {
  eventsObject: Record<number, FormMessage>;
  logonGetItemCallback(encodedText: string): void;
  logonSetItemCallback(): void;
  askUserPermissionToSaveCredentialsCallback(button: number): void;
}

type Fields = Record<string, string>;

const NOT_NOW = 1;
const SAVE = 2;
const NEVER = 3;
const SAVED_TYPES = ["password", "text", "email"];
/** How long a submission waits for the vault, in milliseconds. A failed write is never answered. */
const PATIENCE = 1500;

const page = window as unknown as Page;
let counter = 0;

function start(): void {
  const ignore = () => {};
  page.logonGetItemCallback = ignore;
  page.logonSetItemCallback = ignore;
  page.askUserPermissionToSaveCredentialsCallback = ignore;
  page.eventsObject ??= {};

  const form = Array.from(document.forms).find((each) => fieldsOf(each).some(({ type }) => type === "password"));
  if (!form) return;
  get("getUserSaidNever", form, (never) => {
    if (never) return;
    get("getFormCredentials", form, (json) => {
      let saved: Fields | undefined;
      watchSubmission(form, () => !saved || hasChanged(form, saved));
      if (!json) return;
      saved = Object.assign(Object.create(null), JSON.parse(json)) as Fields;
      for (const field of fieldsOf(form)) {
        if (saved[field.name]) field.value = saved[field.name];
      }
    });
  });
}

function watchSubmission(form: HTMLFormElement, needsQuestion: () => boolean): void {
  // A field named "submit" hides the method, and keeps it from being replaced.
  const submit = (typeof form.submit === "function" ? form.submit : HTMLFormElement.prototype.submit).bind(form);
  const watch = (event?: Event) => {
    if (needsQuestion()) {
      event?.preventDefault();
      page.askUserPermissionToSaveCredentialsCallback = (button) => store(messagesFor(button, form), submit);
      post({ actionId: "askUserPermissionToSaveCredentials" });
    } else if (!event) {
      submit();
    }
  };
  Reflect.set(form, "submit", () => watch());
  form.onsubmit = watch;
}

function messagesFor(button: number, form: HTMLFormElement): FormMessage[] {
  const formName = nameOf(form);
  const setCredentials = (value: string | null) => ({ actionId: "setFormCredentials", formName, value });
  if (button === NOT_NOW) return [setCredentials(null)];
  if (button === NEVER) return [setCredentials(null), { actionId: "setUserSaidNever", formName, value: "true" }];
  if (button !== SAVE) return [];
  const fields = fieldsOf(form).filter(({ name, type }) => name && SAVED_TYPES.includes(type));
  return [setCredentials(JSON.stringify(Object.fromEntries(fields.map(({ name, value }) => [name, value]))))];
}

/** Messages are lost when the page is left before the app has read them, so leaving waits for the answers. */
function store(messages: FormMessage[], leave: () => void): void {
  let pending = messages.length;
  const finish = () => {
    clearTimeout(timer);
    page.logonSetItemCallback = () => {};
    leave();
  };
  const timer = setTimeout(finish, PATIENCE);
  page.logonSetItemCallback = () => --pending || finish();
  messages.forEach(post);
  if (!messages.length) finish();
}

/** Answers with the empty text when the vault holds nothing. */
function get(actionId: string, form: HTMLFormElement, answered: (text: string) => void): void {
  page.logonGetItemCallback = (encoded) => answered(encoded === "null" ? "" : decodeURIComponent(encoded));
  post({ actionId, formName: nameOf(form) });
}

function post(message: FormMessage): void {
  page.eventsObject[counter] = message;
  location.hash = `EVENTOCCURRED+identifier=${counter++}`;
}

function hasChanged(form: HTMLFormElement, saved: Fields): boolean {
  return fieldsOf(form).some(({ name, value }) => saved[name] && saved[name] !== value);
}

function fieldsOf(form: HTMLFormElement): HTMLInputElement[] {
  return Array.from(form.elements) as HTMLInputElement[];
}

function nameOf(form: HTMLFormElement): string {
  return form.getAttribute("name") ?? "";
}

if (!("logonGetItemCallback" in window)) start();
