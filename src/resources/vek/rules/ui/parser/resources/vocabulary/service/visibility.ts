import plainObjects from "../../../infrastructure/util/plainObjects";
import constants from "../lib/constants";
import type { VocaInfo } from "../lib/vocaObjects";
import type { Scope } from "../records/fields";

export interface Owned {
  vocaId: string | null;
  scope: Scope;
  isPrivate: boolean;
}

const { GLOBAL } = constants.lib;

const isOwn = (vocabulary: VocaInfo, entry: Owned) => entry.vocaId === vocabulary.id;

/** Which records a vocabulary sees. It always sees its own, and a global one sees no others. */
const visibility = {
  /** For data objects and value lists, which a scope shares even when they are private. */
  inScope: (vocabulary: VocaInfo, entry: Owned): boolean =>
    isOwn(vocabulary, entry) ||
    (vocabulary.scope !== GLOBAL && (entry.scope === GLOBAL || entry.scope === vocabulary.scope)),

  shared: (vocabulary: VocaInfo, entry: Owned): boolean =>
    isOwn(vocabulary, entry) || (visibility.inScope(vocabulary, entry) && (entry.scope === GLOBAL || !entry.isPrivate)),

  /** A view in which the vocabulary's own records win; among the others the first of a name does. */
  ownFirst<One extends Owned & { name: string }>(vocabulary: VocaInfo, entries: One[]): Record<string, One> {
    const view: Record<string, One> = {};
    for (const entry of entries) {
      if (isOwn(vocabulary, entry) || !plainObjects.has(view, entry.name)) plainObjects.set(view, entry.name, entry);
    }
    return view;
  },
};

export default visibility;
