// The answers to the question whether to save, by the position of their buttons.
export const NOT_NOW = 1;
export const SAVE = 2;
export const NEVER = 3;

const SAVED_TYPES = ["password", "text", "email"];

/** A page's form with a password field, whose input can be saved and filled in again. */
export default class LoginForm {
  constructor(private readonly form: HTMLFormElement) {}

  /** The first one of the page. */
  static find(): LoginForm | undefined {
    const forms = Array.from(document.forms, (form) => new LoginForm(form));
    return forms.find(({ fields }) => fields.some(({ type }) => type === "password"));
  }

  get name(): string {
    return this.form.getAttribute("name") ?? "";
  }

  /** Without one-time passwords: kept, they would be filled in when they hold no more. */
  private get fields(): HTMLInputElement[] {
    const fields = Array.from(this.form.elements) as HTMLInputElement[];
    return fields.filter((field) => !field.getAttribute("autocomplete")?.includes("one-time-code"));
  }

  /** The input as JSON text, by field name. */
  readFields(): string {
    const fields = this.fields.filter(({ name, type }) => name && SAVED_TYPES.includes(type));
    return JSON.stringify(Object.fromEntries(fields.map(({ name, value }) => [name, value])));
  }

  /** Fills in what was saved. A submission of anything else is held back and left to `ask`. */
  watch(savedFields: string | null | undefined, ask: (submit: () => void) => void): void {
    const { form } = this;
    let saved: Record<string, string> | undefined;
    // A field named "submit" hides the method, and keeps it from being replaced.
    const submit = (typeof form.submit === "function" ? form.submit : HTMLFormElement.prototype.submit).bind(form);
    const intercept = (event?: SubmitEvent) => {
      if (!saved || this.fields.some(({ name, value }) => saved?.[name] && saved[name] !== value)) {
        event?.preventDefault();
        ask(() => {
          this.addButton(event?.submitter);
          submit();
        });
      } else if (!event) submit();
    };
    Reflect.set(form, "submit", () => intercept());
    form.onsubmit = intercept;

    if (!savedFields) return;
    const known: Record<string, string> = Object.assign(Object.create(null), JSON.parse(savedFields));
    saved = known;
    const fields = this.fields.filter(({ name }) => known[name]);
    // The user may have been faster, and would go on typing behind a password that is replaced.
    const isTyped = ({ name, value, defaultValue }: HTMLInputElement) => ![defaultValue, known[name]].includes(value);
    if (navigator.userActivation?.hasBeenActive && fields.some(isTyped)) return;
    for (const field of fields) field.value = known[field.name];
  }

  /** Many servers tell by the pressed button what is wanted. The form's own method sends none. */
  private addButton(button?: HTMLElement | null): void {
    for (const name of ["action", "method", "enctype"]) {
      const own = button?.getAttribute(`form${name}`);
      if (own != null) this.form.setAttribute(name, own);
    }
    const { name, value } = Object(button);
    if (name) this.form.append(Object.assign(document.createElement("input"), { type: "hidden", name, value }));
  }
}
