export type LayoutVariant = Record<string, unknown>;
