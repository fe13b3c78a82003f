import type Context from "../../../Context";
import type { MaybeContext, Values } from "../../../types";
import type ODataContextBinding from "../ODataContextBinding";
import Helper from "./Helper";
import selectAndExpand from "./selectAndExpand";

/**
 * Has a form read all of its record if its fields show more than its `select` names. The app's author can't know these: a key user
 * has added a field, which brings its unit along. They would stay empty, as if the record had nothing there.
 */
export default class SelectGaps extends Helper {
  private readonly noted = new Set<Context>();
  /** By entity set and `select`: those that name too little. */
  private readonly narrow = new Set<string>();

  /** Something of the record may be shown that has not come. */
  note(context: MaybeContext): void {
    if (!context) return;
    if (this.noted.size === 0) queueMicrotask(() => this.close());
    this.noted.add(context);
  }

  /** Fields that had nothing to show for one record are filled at once for the next. */
  widen(path: string, parameters: Values | undefined): Values | undefined {
    return this.narrow.has(keyOf(path, parameters?.select)) ? { ...parameters, select: undefined } : parameters;
  }

  private close(): void {
    const contexts = new Set(this.noted);
    this.noted.clear();
    if (this.model.bDestroyed) return;
    this.model._oBindings.askEach((binding) => {
      const { oElementContext: shown, mParameters, _bIsMoving: isMoving } = binding as ODataContextBinding;
      if (!mParameters?.select || isMoving || !shown || !contexts.has(shown)) return;
      if (!this.isLacking(shown, selectAndExpand._splitEntries(mParameters.select))) return;
      this.narrow.add(keyOf(shown.getPath(), mParameters.select));
      binding.mParameters = { ...mParameters, select: undefined };
      (binding as ODataContextBinding)._refresh();
    });
  }

  private isLacking(context: Context, select: string[]): boolean {
    const key = this.store.followLinks(context.getPath())[0];
    const entity = this.store.get(key);
    if (!entity?.__metadata || this.model._isCreatedEntity(entity) || select.includes("*")) return false;
    const names = [...this.model._oBindings.readersOfAll([key])]
      .filter((binding) => binding.isRelative() && binding.getContext() === context)
      .map((binding) => binding.getPath().split("/")[0]);
    const isMissing = ({ name }: { name: string }) =>
      entity[name] === undefined && names.includes(name) && !select.includes(name);
    return !!this.store.typeOf(key)?.property.some(isMissing);
  }
}

const keyOf = (path: string, select?: string) => `${path.replace(/\(.*?\)(?=\/|$)/g, "")} ${select}`;
