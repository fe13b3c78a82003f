import log from "vek.util.log";
import Load from "../loader/Load";
import forms, { type Form } from "../terms/forms";
import vocaObjects, { type AssocInfo } from "./vocaObjects";

/**
 * Associations that lead back multiply the paths: an order with eight partners that all know their orders would give
 * six million terms. Paths of several steps get terms only up to this number; dotted paths can still be written.
 */
const TERM_LIMIT = 50_000;

/** A way from a data object along associations, none of them twice. */
interface Path {
  root: string;
  steps: AssocInfo[];
  forms: Form[];
  longer: Path[];
}

/** Stores the terms of the named data objects, which must be in the store with all they lead to. */
function generateTerms(load: Load, objectNames: string[]): void {
  const roots = objectNames.map((root): Path => {
    const attributes = load.provider.getAttributes(load.vocabulary.name, root);
    return { root, steps: [], forms: forms.ofObject(root, attributes), longer: [] };
  });
  extend(load, roots);
  for (const path of roots) store(load, path);
}

/** Finds the longer paths, the shortest first, so that the limit takes those that nobody would spell out. */
function extend({ provider, vocabulary }: Load, roots: Path[]): void {
  let count = roots.reduce((sum, path) => sum + path.forms.length, 0);
  const queue = [...roots];
  for (const { root, steps, longer } of queue) {
    for (const association of provider.getAssociations(vocabulary.name, steps.at(-1)?.target ?? root)) {
      if (steps.includes(association)) continue;
      if (steps.length > 0 && count >= TERM_LIMIT) {
        const cut = `some paths of ${steps.length + 1} associations and all longer ones have none`;
        log.warning(`The vocabulary "${vocabulary.name}" gives too many terms: ${cut}`);
        return;
      }
      const way = [...steps, association];
      const attributes = provider.getAttributes(vocabulary.name, association.target);
      const path = { root, steps: way, forms: forms.ofPath(root, way, attributes), longer: [] };
      count += path.forms.length;
      longer.push(path);
      queue.push(path);
    }
  }
}

function store(load: Load, path: Path): void {
  const { TermInfo, TermModifierInfo } = vocaObjects.lib;
  const { id: vocaId, name: vocaName, scope, isPrivate } = load.vocabulary;
  for (const [description, expression, modifiers, type, isCollection, isConditional, context] of path.forms) {
    const id = Load.newId();
    const term = new TermInfo(
      vocaId,
      vocaName,
      id,
      description,
      expression,
      type,
      isCollection,
      isConditional,
      context,
      scope,
      isPrivate,
    );
    load.append("allTerms", term);
    for (const modifier of modifiers)
      load.append("allTermsModifiers", new TermModifierInfo(id, modifier, Load.newId()));
  }
  for (const longer of path.longer) store(load, longer);
}

export default { lib: { generateTerms } };
