// Runs in the pages of the in-app browser: fills the login form from the vault and offers to save what is submitted.
// Its other half is FormCredentials.
import LoginForm, { NEVER, NOT_NOW, SAVE } from "../../common/LoginForm";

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

  const form = LoginForm.find();
  if (!form) return;
  get("getUserSaidNever", form, (never) => {
    if (never) return;
    get("getFormCredentials", form, (json) => form.watch(json, (submit) => ask(form, submit)));
  });
}

function ask(form: LoginForm, submit: () => void): void {
  page.askUserPermissionToSaveCredentialsCallback = (button) => store(messagesFor(button, form), submit);
  post({ actionId: "askUserPermissionToSaveCredentials" });
}

function messagesFor(button: number, form: LoginForm): FormMessage[] {
  const formName = form.name;
  const setCredentials = (value: string | null) => ({ actionId: "setFormCredentials", formName, value });
  if (button === NOT_NOW) return [setCredentials(null)];
  if (button === NEVER) return [setCredentials(null), { actionId: "setUserSaidNever", formName, value: "true" }];
  return button === SAVE ? [setCredentials(form.readFields())] : [];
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
function get(actionId: string, form: LoginForm, answered: (text: string) => void): void {
  page.logonGetItemCallback = (encoded) => answered(encoded === "null" ? "" : decodeURIComponent(encoded));
  post({ actionId, formName: form.name });
}

function post(message: FormMessage): void {
  page.eventsObject[counter] = message;
  location.hash = `EVENTOCCURRED+identifier=${counter++}`;
}

if (!("logonGetItemCallback" in window)) start();
