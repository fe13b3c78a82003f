/** What a document's aliases stand for. */
export interface AliasContext {
  aliases: Record<string, string | undefined>;
}

/** Puts namespaces in the place of the aliases that a metadata document uses for them. */
const aliases = {
  declaredIn: (document: Document): AliasContext["aliases"] =>
    Object.fromEntries(
      [...document.querySelectorAll("[Alias][Namespace]")].map((element) => [
        element.getAttribute("Alias"),
        element.getAttribute("Namespace"),
      ]),
    ),

  resolveAlias(name: string, context: AliasContext): string {
    const [, alias, rest] = /^([^.]+)(\.[^.]*)$/.exec(name) ?? [];
    return alias && Object.hasOwn(context.aliases, alias) ? context.aliases[alias] + rest : name;
  },

  /** Blanks may stand between several paths. */
  resolveAliasInPath: (path: string, context: AliasContext): string =>
    path.replace(/[^\s/@#(),]+/g, (name) => aliases.resolveAlias(name, context)),

  /** `$Type`, and `$isCollection` for "Collection(…)". */
  readType(type: string, context: AliasContext): { $Type: string; $isCollection?: true } {
    const memberType = /^Collection\((.*)\)$/.exec(type)?.[1];
    const $Type = aliases.resolveAlias(memberType ?? type, context);
    return memberType ? { $isCollection: true, $Type } : { $Type };
  },
};

export default aliases;
