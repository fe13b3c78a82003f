import TimeDimension from "../data/TimeDimension";

/** The first time dimension makes the axis; all others only tell the records apart. */
class TimeCategory {
  private hasAxis = false;

  toFeedingId(dimension: object): string {
    if (this.hasAxis || !(dimension instanceof TimeDimension)) return RoleMapper.CONTEXT;
    this.hasAxis = true;
    return "timeAxis";
  }
}

/** Says which feed the dimensions of a role go to. */
export default class RoleMapper {
  static readonly TimeCategory = TimeCategory;
  /** In place of a feed: the dimension is named in tooltips only. */
  static readonly CONTEXT = "@context";

  constructor(private readonly feedingId: string) {}

  toFeedingId(_dimension: object): string {
    return this.feedingId;
  }
}
