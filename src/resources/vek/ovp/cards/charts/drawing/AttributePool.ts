import attributes from "../reading/attributes";
import type { Attribute, FeedDefinition } from "../types";

/** The dimensions, or the measures, that no feed has taken yet. */
export default class AttributePool {
  left: Attribute[];

  /** @param defaultRole Of the attributes that have none. */
  constructor(
    all: Attribute[],
    private readonly defaultRole?: string,
  ) {
    this.left = [...all];
  }

  /** By the order of the feed's roles; those without a role come last. A feed without roles takes any. */
  takeFor({ role, max }: FeedDefinition): Attribute[] {
    const roles: (string | undefined)[] = role?.split("|") ?? [];
    if (this.defaultRole && roles.includes(this.defaultRole)) roles.push(undefined);
    const withRole = (name?: string) => this.left.filter((attribute) => attributes.roleOf(attribute) === name);
    const taken = (role ? [...new Set(roles)].flatMap(withRole) : this.left).slice(0, max);
    this.left = this.left.filter((attribute) => !taken.includes(attribute));
    return taken;
  }
}
