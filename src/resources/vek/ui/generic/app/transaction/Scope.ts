import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import Documents from "./Documents";

/**
 * Whose edits a submit takes along, and how. What the service refuses of one document must not hold up another, so each
 * travels in a change set of its own; what is done with a document shares that of its edits, which go first.
 */
export default class Scope {
  private readonly documents: Documents;
  /** By the root of each document that something is done with. */
  private readonly operations = new Map<string, string>();
  private readonly roots: Set<string | undefined>;

  /**
   * @param keys Of the entities that the submit is for; nothing for one that takes all edits.
   * @param operations What the requests that go with it change, and the change set of each.
   */
  constructor(
    private readonly model: ODataModel,
    keys: readonly string[] | undefined,
    operations: readonly { key: string; changeSetId: string }[],
    private readonly shared: string,
  ) {
    this.documents = Documents.of(model);
    this.isForAll = !keys;
    this.roots = new Set(keys?.map((key) => this.documents.rootOf(key)));
    for (const { key, changeSetId } of operations) {
      const root = this.documents.rootOf(key);
      if (root) this.operations.set(root, changeSetId);
    }
  }

  private readonly isForAll: boolean;

  readonly changeSetOf = (key: string): string | null | undefined => {
    const root = this.documents.rootOf(key);
    if (root && this.operations.has(root)) return this.operations.get(root);
    if (!this.isForAll && root && this.isOfOther(root)) return null;
    // The application has a way of its own.
    if (this.model._resolveGroup(key).changeSetId !== this.shared) return undefined;
    return root && this.documents.hasDrafts(root) ? `${this.shared} ${root}` : this.shared;
  };

  /** Entities without drafts may be parts of what the user takes for one thing, unless they are of the same kind. */
  private isOfOther(root: string): boolean {
    if (this.roots.has(root)) return false;
    const kindOf = (key?: string) => key?.split("(")[0];
    return (
      this.documents.hasDrafts(root) ||
      [...this.roots].every((other) => other && (this.documents.hasDrafts(other) || kindOf(other) === kindOf(root)))
    );
  }
}
