/*
 * Generates the phrases by which objects, their attributes and paths of associations can be named
 * in rules, along with the dotted expression each stands for. ofObject covers a single object,
 * ofPath a chain of associations that starts at one. Both join fixed words from the constants with
 * names, and the flags of a form say whether it yields a collection and whether it is conditional.
 * In a path, one step to many is enough to change which forms exist.
 */
import constants from "../lib/constants";
import type { AssocInfo, AttrInfo } from "../lib/vocaObjects";
import english from "./english";

/** A term without what all terms of a vocabulary share. */
export type Form = [
  description: string,
  expression: string,
  modifiers: readonly string[],
  type: string | null,
  isCollection: boolean,
  isConditional: boolean,
  context: string | null,
];

const {
  TERM_OF_STRING: OF,
  TERM_OF_THE_STRING: OF_THE,
  TERM_ALL_STRING: ALL,
  TERM_IS_STRING: IS,
  TERM_IS_NOT_STRING: IS_NOT,
  TERM_CURRENT_STRING: CURRENT,
  BUSINESS_DATA_TYPE_BOOLEAN: BOOLEAN,
  CARDINALITY_ONE_TO_MANY,
} = constants.lib;

/**
 * These arrays are shared by many forms, so they must not be changed in place.
 */
const PLAIN: string[] = [];
const FOR_ALL = [constants.lib.TERM_MODIFIER_ALL];
const NEGATED = [constants.lib.TERM_MODIFIER_NOT];
const FOR_CURRENT = [constants.lib.TERM_MODIFIER_CURRENT];
const NEGATED_FOR_CURRENT = [...NEGATED, ...FOR_CURRENT];

const { plural, withArticle } = english;
const isToMany = ({ cardinality }: AssocInfo) => cardinality === CARDINALITY_ONE_TO_MANY;

/** The ways to say things in words, in the order in which they are stored. */
const forms = {
  /** "customers", "name of the customer", "current customer is vip" */
  ofObject(object: string, attributes: AttrInfo[]): Form[] {
    // The plural stands for the object as a whole: it has no type and no context.
    const found: Form[] = [[plural(object), object, FOR_ALL, null, true, false, null]];
    for (const { name, businessDataType: type } of attributes) {
      const path = `${object}.${name}`;
      if (type === BOOLEAN) {
        found.push(
          [object + IS + name, path, PLAIN, type, false, false, object],
          [CURRENT + object + IS + name, path, FOR_CURRENT, type, false, true, object],
          [CURRENT + object + IS_NOT + name, path, NEGATED_FOR_CURRENT, type, false, true, object],
        );
      } else {
        found.push(
          [name + OF_THE + object, path, PLAIN, type, false, false, object],
          [name + OF + CURRENT + object, path, FOR_CURRENT, type, false, true, object],
        );
      }
    }
    return found;
  },

  /** "orders of a customer", "amount of all orders of all customers"; the attributes are those of the last target. */
  ofPath(root: string, steps: AssocInfo[], attributes: AttrInfo[]): Form[] {
    // For root customer with steps order and product this is customer.order.product.
    const context = [root, ...steps.map(({ name }) => name)].join(".");
    const isMany = steps.some(isToMany);
    // At least one step is required, because the name of the last one is read below.
    const last = steps[steps.length - 1];
    const before = steps.slice(0, -1);
    const ofA = OF + withArticle(root);
    const ofAll = OF + ALL + plural(root);
    const ofCurrent = OF + CURRENT + root;

    const found: Form[] = [];
    // With a step order to many and a step product to one, before holds only order and lead is "
    // of all orders".
    const lead = phrase(before, asItIs);
    if (isMany) {
      // In that example: "product of all orders of a customer". The target is put in the plural
      // only if its own step leads to many, yet the form is a collection either way.
      found.push([
        (isToMany(last) ? plural(last.name) : last.name) + lead + ofA,
        context,
        PLAIN,
        null,
        true,
        false,
        null,
      ]);
    }
    found.push([plural(last.name) + phrase(before, asMany) + ofAll, context, FOR_ALL, null, true, false, null]);
    if (isMany) found.push([plural(last.name) + lead + ofCurrent, context, FOR_CURRENT, null, true, true, null]);

    // Here the last step is part of the phrase too, since the attribute's name goes in front. For
    // price in the same example, ofAny gives "price of the product of all orders of a customer"
    // and ofOne "price of the product of the order of a customer".
    const ofAny = phrase(steps, asItIs) + ofA;
    const ofOne = phrase(steps, asOne) + ofA;
    const ofEvery = phrase(steps, asMany) + ofAll;
    const ofThis = phrase(steps, asItIs) + ofCurrent;
    const subject = last.name + phrase(before, asOne);
    for (const { name, businessDataType: type } of attributes) {
      const path = `${context}.${name}`;
      if (type === BOOLEAN) {
        found.push(
          [subject + ofA + IS + name, path, PLAIN, type, false, isMany, context],
          [subject + ofA + IS_NOT + name, path, NEGATED, type, false, isMany, context],
        );
        // Forms for the current object are made only where the path leads to a single target;
        // otherwise the two above are all a boolean attribute gets.
        if (isMany) continue;
        found.push(
          [subject + ofCurrent + IS + name, path, FOR_CURRENT, type, false, true, context],
          [subject + ofCurrent + IS_NOT + name, path, NEGATED_FOR_CURRENT, type, false, true, context],
        );
      } else {
        found.push([name + ofAny, path, PLAIN, type, isMany, false, context]);
        // Two plain readings share a path here: the one above collects the values of all targets,
        // this one speaks of a single target and is conditional.
        if (isMany) found.push([name + ofOne, path, PLAIN, type, false, true, context]);
        found.push(
          [name + ofEvery, path, FOR_ALL, type, true, false, context],
          [name + ofThis, path, FOR_CURRENT, type, isMany, true, context],
        );
      }
    }
    return found;
  },
};

/** Reads from the deepest association back to the first: " of all items of the order". */
function phrase(steps: AssocInfo[], say: (step: AssocInfo) => string): string {
  // Turned into words first and reversed afterwards: steps order and product give " of the product
  // of all orders" with asItIs.
  return steps.map(say).reverse().join("");
}

function asOne(step: AssocInfo): string {
  return OF_THE + step.name;
}

function asMany(step: AssocInfo): string {
  // Always plural, but a step to one says "of the products" rather than "of all products".
  return (isToMany(step) ? OF + ALL : OF_THE) + plural(step.name);
}

function asItIs(step: AssocInfo): string {
  return isToMany(step) ? asMany(step) : asOne(step);
}

export default forms;
