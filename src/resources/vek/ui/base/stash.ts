/** Stands for a control that is declared but not yet created. */
export interface Placeholder {
  sParentId?: string;
  sParentAggregationName?: string;
  clone(idSuffix: string): Placeholder;
  destroy(): void;
}

const placeholders = new Set<Placeholder>();

/** The placeholders that wait for a parent: they are cloned and destroyed with it. Each adds and removes itself. */
const stash = {
  add(placeholder: Placeholder): void {
    placeholders.add(placeholder);
  },

  remove(placeholder: Placeholder): void {
    placeholders.delete(placeholder);
  },

  of(parentId: string): Placeholder[] {
    return placeholders.size ? [...placeholders].filter(({ sParentId }) => sParentId === parentId) : [];
  },
};

export default stash;
