import attributes from "../reading/attributes";
import metadata from "../reading/metadata";
import type { Attribute, Kind, Source } from "../types";
import numberFormats, { type Scale } from "./numberFormats";

/** Gathers, from the attributes that are fed, the one way in which a chart writes its numbers. */
export default class FormatTally {
  private readonly plain: { digits: number; scale?: Scale } = { digits: 0 };
  private readonly money: { digits: number; scale?: Scale } = { digits: 0 };
  private hasCurrency = false;
  private hasOtherMeasure = false;
  private hasDigits = false;
  private hasInteger = false;

  constructor(private readonly source: Source) {}

  /** The first part of the format string of a feed that is made now. */
  get kind(): string {
    return this.hasCurrency ? "CURR" : "axisFormatter";
  }

  /** The rest of every feed's format string, once all are fed. */
  get digitsAndScale(): string {
    const { digits, scale } = this.current;
    const fallback = this.hasInteger ? 0 : numberFormats.DEFAULT_DIGITS;
    return `${this.hasDigits ? digits : fallback}/${scale ?? ""}`;
  }

  get isMixed(): boolean {
    return this.hasCurrency && this.hasOtherMeasure;
  }

  add(attribute: Attribute, kind: Kind): void {
    const { entityType, properties } = this.source;
    const unit = metadata.unitPathOf(attributes.pathOf(attribute) ?? "", properties);
    if (metadata.isMeasureCurrency(properties, unit)) this.hasCurrency = true;
    else this.hasOtherMeasure ||= kind === "measure";
    this.hasInteger ||= metadata.checkEDMINT32Exists(properties, attribute, kind);
    this.hasDigits ||= numberFormats.fractionalDigitsExists(attribute, entityType);
    const { current } = this;
    current.digits = numberFormats.checkNumberFormat(current.digits, attribute, entityType);
    current.scale = numberFormats.getMaxScaleFactor(current.scale, attribute, entityType);
  }

  private get current() {
    return this.hasCurrency ? this.money : this.plain;
  }
}
