import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";

/** The annotation that says what the service recomputes when something changes. */
export interface SideEffect {
  SourceProperties?: { PropertyPath: string }[];
  SourceEntities?: { NavigationPropertyPath: string }[];
  TargetProperties?: { PropertyPath: string }[];
  /** The empty path is the entity itself. */
  TargetEntities?: { NavigationPropertyPath: string }[];
  EffectTypes?: { EnumMember?: string };
}

const TERM = "com.vek.vocabularies.Common.v1.SideEffects";
const BINDING_PARAMETER = /^_it\//;

const sideEffects = {
  qualifierOf: (name: string): string => name.replace(TERM, "").replace(/^#/, ""),

  /** Those of an entity type, an entity set or a function import, each with its qualifier. */
  of(record?: object | null): [qualifier: string, effect: SideEffect][] {
    const found = Object.entries(record ?? {}).filter(([name]) => name.startsWith(TERM));
    return found.map(([name, effect]) => [sideEffects.qualifierOf(name), effect]);
  },

  /** "ValueChange", "ValidationMessage" or "FieldControlChange". The first is written into an effect without one. */
  typeOf(effect: SideEffect): string {
    if (!effect.EffectTypes?.EnumMember) effect.EffectTypes = { EnumMember: "ValueChange" };
    return String(effect.EffectTypes.EnumMember).replace(/^.*\//, "");
  },

  hasSource(
    { SourceProperties = [], SourceEntities = [] }: SideEffect,
    properties: string[],
    entities: string[],
  ): boolean {
    return (
      SourceProperties.some(({ PropertyPath }) => properties.includes(PropertyPath)) ||
      SourceEntities.some(({ NavigationPropertyPath }) => entities.includes(NavigationPropertyPath))
    );
  },

  /** An action names its targets from its binding parameter; afterwards they start at the entity. */
  unbindTargets({ TargetEntities = [], TargetProperties = [] }: SideEffect): void {
    for (const target of TargetEntities)
      target.NavigationPropertyPath = target.NavigationPropertyPath.replace(BINDING_PARAMETER, "");
    for (const target of TargetProperties) target.PropertyPath = target.PropertyPath.replace(BINDING_PARAMETER, "");
  },

  /** The query options that read the targets; nothing for an effect without any. */
  readParametersOf(effect: SideEffect, meta: ODataMetaModel, type?: EntityType): string[] | undefined {
    const covered = (effect.TargetEntities ?? []).map(({ NavigationPropertyPath }) => NavigationPropertyPath);
    const select = covered.map((path) => path || "*");
    const expand = new Set(covered);
    for (const { PropertyPath } of effect.TargetProperties ?? []) {
      const prefix = navigationIn(PropertyPath, meta, type);
      if (covered.includes(prefix)) continue;
      expand.add(prefix);
      select.push(PropertyPath);
    }
    expand.delete("");
    if (!select.length) return undefined;
    return [`$select=${select}`, ...(expand.size ? [`$expand=${[...expand]}`] : [])];
  },
};

/** The navigation properties that a path starts with. */
function navigationIn(path: string, meta: ODataMetaModel, start?: EntityType): string {
  const steps: string[] = [];
  let type = start;
  for (const step of path.split("/").slice(0, -1)) {
    const end = type && meta.getODataAssociationEnd(type, step);
    if (!end) break;
    type = meta.getODataEntityType(end.type);
    steps.push(step);
  }
  return steps.join("/");
}

export default sideEffects;
