import log from "vek.util.log";
import type { Value, Values } from "../../types";
import Helper from "./lib/_Helper";

const NAME = "@vekui.name";
/** Before an annotation's term, and before that name. */
const SUFFIXES = /(?<=^[^@]+)(?=@)|(?<=.)(?=@vekui\.name$)/;
/** The members that name the element to which a walk goes on by itself. */
const REFERENCES = ["$Type", "$Action", "$Function"];

/** Ends a walk that leads nowhere. */
const DEAD_END = new Error();

/** Follows one absolute path through the merged metadata. */
export default class MetaPathWalker {
  private value: Value;
  /** While set, segments are names of the service's model; afterwards, plain members. */
  private lookingUp = true;
  /** The element reached last by its qualified name. */
  private qualifiedName?: string;
  /** Where annotations of the present value are found. */
  private target?: string;
  /** What "@vekui.name" gives. */
  private name?: string;
  /** Within a path that was itself a value: the outer segments that led to it. */
  private location?: string;

  constructor(
    private readonly scope: Values,
    private readonly path: string,
  ) {}

  /** The value at the path; where there is none, the reason is logged. */
  find(): Value {
    try {
      this.walk(this.path.slice(1));
      return this.value;
    } catch (error) {
      if (error !== DEAD_END) throw error;
      return undefined;
    }
  }

  private fail(reason: string, level: "warning" | "debug" = "warning"): never {
    const where = this.location === undefined ? "" : ` at /${this.location}`;
    log[level](reason + where, this.path, "vek.ui.model.odata.v4.ODataMetaModel");
    throw DEAD_END;
  }

  private walk(path: string): void {
    this.value = this.scope;
    this.lookingUp = true;
    const segments = path.split("/");
    segments.forEach((segment, i) => {
      segment.split(SUFFIXES).forEach((part, at) => {
        this.step(part, segments, i, at > 0);
      });
    });
  }

  /** @param isSuffix The segment was cut off the one before, and so speaks of that very element. */
  private step(segment: string, segments: string[], i: number, isSuffix: boolean): void {
    if (segment === "$Annotations") this.fail("Invalid segment: $Annotations");
    if (typeof this.value === "string" && !(isSuffix && segment === NAME)) this.followPathValue(segments.slice(0, i));
    if (segment[0] === "$" || /^\d+$/.test(segment)) this.lookingUp = false;
    if (this.lookingUp && !isSuffix && this.lookUp(segment, i === 0)) return;

    const isLast = i === segments.length - 1;
    if (!segment) {
      if (!isLast) this.fail("Invalid empty segment");
    } else if (segment === NAME) {
      if (this.name === undefined) this.fail(`Unsupported path before ${NAME}`);
      if (!isLast) this.fail(`Unsupported path after ${NAME}`);
      this.value = this.name;
    } else {
      this.enterMember(segment);
    }
  }

  private followPathValue(outerSegments: string[]): void {
    if (this.location !== undefined) this.fail("Invalid recursion");
    this.location = outerSegments.join("/");
    this.walk(this.value);
    this.location = undefined;
  }

  /** Goes to the element whose child the segment names. True if that has dealt with the segment. */
  private lookUp(segment: string, isFirst: boolean): boolean {
    if (segment[0] !== "@" && segment.indexOf(".") > 0) {
      this.enterElement(segment);
      return true;
    }
    const reference = REFERENCES.find((member) => this.value?.[member] !== undefined);
    if (reference) {
      this.enterElement(this.value[reference], reference);
    } else if (isFirst) {
      this.enterElement(this.qualifiedName ?? this.scope.$EntityContainer);
      if (segment && segment[0] !== "@" && !Object.hasOwn(this.value, segment)) {
        this.fail(`Unknown child '${segment}' of '${this.qualifiedName}'`);
      }
    }
    return Array.isArray(this.value) && this.enterReturnType(segment);
  }

  private enterReturnType(segment: string): boolean {
    if (this.value.length !== 1) this.fail("Unsupported overloads");
    this.value = this.value[0].$ReturnType;
    this.target += "/0/$ReturnType";
    if (!this.value) return false;
    // A primitive result arrives as the member "value".
    if (segment === "value" && !this.scope[this.value.$Type]?.value) {
      this.name = undefined;
      return true;
    }
    this.enterElement(this.value.$Type, "$Type");
    return false;
  }

  private enterElement(qualifiedName: string, reference?: string): void {
    if (!Object.hasOwn(this.scope, qualifiedName)) {
      if (reference) this.location ??= `${this.target}/${reference}`;
      this.fail(`Unknown qualified name '${qualifiedName}'`);
    }
    this.value = this.scope[qualifiedName];
    this.qualifiedName = this.target = this.name = qualifiedName;
  }

  private enterMember(segment: string): void {
    if (!Helper.isObject(this.value)) this.fail(`Invalid segment: ${segment}`, "debug");
    if (this.lookingUp && segment[0] === "@") {
      // A schema holds its annotations itself.
      if (!this.target?.endsWith(".")) this.value = this.scope.$Annotations?.[this.target as string] ?? {};
      this.lookingUp = false;
    }
    if (segment === "@") return;
    this.name = this.lookingUp || segment[0] === "@" ? segment : undefined;
    this.target = this.lookingUp ? `${this.target}/${segment}` : undefined;
    this.value = this.value[segment];
  }
}
