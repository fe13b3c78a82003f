const TAG = new RegExp(
  [
    "^(?<language>[a-z]{2,3}(?:-[a-z]{3}){0,3}|[a-z]{4,8})",
    "(?:-(?<script>[a-z]{4}))?",
    "(?:-(?<region>[a-z]{2}|\\d{3}))?",
    "(?<variant>(?:-[a-z\\d]{5,8}|-\\d[a-z\\d]{3})*)",
    "(?<extension>(?:-[a-wyz\\d](?:-[a-z\\d]{2,8})+)*)",
    "(?:-(?<privateUse>x(?:-[a-z\\d]{1,8})+))?$",
  ].join(""),
  "i",
);

const RIGHT_TO_LEFT = ["ar", "fa", "he", "ur", "yi"];
const RENAMED: Record<string, string> = { iw: "he", ji: "yi", in: "id", sh: "sr" };

/** A language tag such as de-CH or zh-Hant-TW, split into its parts. Underscores may stand for the hyphens. */
class Locale {
  readonly sLocaleId: string;
  private readonly parts: Record<string, string | undefined>;

  constructor(id: string) {
    const parts = TAG.exec(String(id).replaceAll("_", "-"))?.groups;
    if (!parts) throw new Error(`The given language '${id}' does not adhere to BCP-47.`);
    this.sLocaleId = String(id);
    this.parts = parts;
  }

  static isValid(id: unknown): id is string {
    return typeof id === "string" && TAG.test(id.replaceAll("_", "-"));
  }

  getLanguage(): string {
    return (this.parts.language as string).toLowerCase();
  }

  /** The language, with withdrawn codes such as "iw" replaced. */
  getModernLanguage(): string {
    return RENAMED[this.getLanguage()] ?? this.getLanguage();
  }

  getScript(): string | null {
    const { script } = this.parts;
    return script ? script[0].toUpperCase() + script.slice(1).toLowerCase() : null;
  }

  getRegion(): string | null {
    return this.parts.region?.toUpperCase() ?? null;
  }

  getVariant(): string | null {
    return this.parts.variant?.slice(1) || null;
  }

  getExtension(): string | null {
    return this.parts.extension?.slice(1) || null;
  }

  getPrivateUse(): string | null {
    return this.parts.privateUse ?? null;
  }

  isRightToLeft(): boolean {
    return RIGHT_TO_LEFT.includes(this.getModernLanguage());
  }

  /** The code by which the back end knows the language. */
  getVekLogonLanguage(): string {
    const language = this.getModernLanguage().split("-")[0];
    const isTraditional = this.getScript() ? this.getScript() === "Hant" : /TW|HK|MO/.test(this.getRegion() ?? "");
    return language === "zh" && isTraditional ? "ZF" : language.toUpperCase();
  }

  /** The tag in its standard spelling, which `Intl` accepts. */
  toString(): string {
    const parts = [this.getScript(), this.getRegion(), this.getVariant(), this.getExtension(), this.getPrivateUse()];
    return [this.getLanguage(), ...parts].filter(Boolean).join("-");
  }
}

export default Locale;
