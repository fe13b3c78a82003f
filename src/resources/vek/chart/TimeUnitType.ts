/** How the values of a time dimension are stored: as dates, or as texts of eight digits. */
const TimeUnitType = { Date: "Date", yearmonthday: "yearmonthday" } as const;

export default TimeUnitType;
