// Cuts the Unicode CLDR down to what LocaleData reads. The result is kept in the repository, since the packages weigh
// hundreds of megabytes. Run by hand: node tools/locale-data.js FOLDER, where FOLDER's node_modules holds cldr-core,
// cldr-dates-full and cldr-cal-{islamic,persian,buddhist,japanese}-full (last made from 48.2; Persian 46.1, the last two 39).
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";

const TARGET = "src/resources/vek/ui/core/cldr";
const LOCALES =
  `ar ar-EG ar-SA bg ca cs da de de-AT de-CH el en en-AU en-CA en-GB en-HK en-IE en-IN en-NZ en-SG en-ZA es
  es-AR es-CL es-CO es-MX es-US et fa fi fr fr-BE fr-CA fr-CH he hi hr hu id it it-CH ja kk ko lt lv ms nb nl nl-BE pl pt
  pt-PT ro ru sk sl sr sr-Latn sv th tr uk vi zh zh-Hant zh-Hant-HK`.split(/\s+/);
const DAYS = ["sun", "mon", "tue", "wed", "thu", "fri", "sat"];
const WIDTHS = ["abbreviated", "narrow", "wide"];
const STYLES = ["short", "medium", "long", "full"];
/** From Meiji on. */
const JAPANESE_ERAS = [232, 233, 234, 235, 236];

const read = (file) => JSON.parse(readFileSync(`${process.argv[2]}/node_modules/${file}.json`, "utf8"));
const recordOf = (keys, valueFor) => Object.fromEntries(keys.map((key) => [key, valueFor(key)]));
const withoutVariants = (record) => Object.keys(record).filter((key) => !key.includes("-"));

/** People type ordinary blanks, and know only two periods of the day. */
const pattern = (entry) => (entry._value ?? entry).replace(/[\u202f\u2009]/g, " ").replace(/^B|(?<= )B|B$/, "a");

/** Names that stand alone are kept only where they differ from those in a date. */
function names(forms, keys) {
  const [inDate, alone] = [forms.format, forms["stand-alone"]].map((form) =>
    recordOf(WIDTHS, (width) => keys.map((key) => form[width][key].replace(/\u202f/g, " "))),
  );
  const differing = WIDTHS.filter((width) => String(alone[width]) !== String(inDate[width]));
  return { ...inDate, alone: recordOf(differing, (width) => alone[width]) };
}

function cut(locale) {
  const calendar = (name, source = `cal-${name}`) =>
    read(`cldr-${source}-full/main/${locale}/ca-${name}`).main[locale].dates.calendars[name];
  const own = ({ months, eras, dateFormats }, eraKeys, hasOwnMonths) => ({
    months: hasOwnMonths ? names(months, withoutVariants(months.format.wide)) : undefined,
    eras: eraKeys.map((key) => eras.eraAbbr[key]),
    date: recordOf(STYLES, (style) => pattern(dateFormats[style])),
  });
  const gregorian = calendar("gregorian", "dates");
  const { availableFormats, intervalFormats } = gregorian.dateTimeFormats;
  const intervals = withoutVariants(intervalFormats)
    .filter((skeleton) => /^[yMd]+$/.test(skeleton))
    .flatMap((skeleton) =>
      withoutVariants(intervalFormats[skeleton]).map((field) => [
        `${skeleton}-${field}`,
        pattern(intervalFormats[skeleton][field]),
      ]),
    );
  const skeletons = withoutVariants(availableFormats).filter((skeleton) => !/[BGvwW]/.test(skeleton));
  return {
    days: names(gregorian.days, DAYS),
    quarters: names(gregorian.quarters, [1, 2, 3, 4]),
    dayPeriods: names(gregorian.dayPeriods, ["am", "pm"]),
    time: recordOf(STYLES, (style) => pattern(gregorian.timeFormats[style])),
    dateTime: recordOf(STYLES, (style) => pattern(gregorian["dateTimeFormats-atTime"].standard[style])),
    skeletons: recordOf(skeletons, (skeleton) => pattern(availableFormats[skeleton])),
    intervals: { "": pattern(intervalFormats.intervalFormatFallback), ...Object.fromEntries(intervals) },
    calendars: {
      Gregorian: own(gregorian, [0, 1], true),
      Islamic: own(calendar("islamic"), [0], true),
      Persian: own(calendar("persian"), [0], true),
      Buddhist: own(calendar("buddhist"), [0], false),
      Japanese: own(calendar("japanese"), JAPANESE_ERAS, false),
    },
  };
}

/** The rules of the week by region; a region is named only where it differs from "001", the world. */
function weekRules() {
  const { weekData } = read("cldr-core/supplemental/weekData").supplemental;
  return recordOf(["firstDay", "weekendStart", "weekendEnd", "minDays"], (rule) => {
    const values = weekData[rule];
    const regions = withoutVariants(values).filter((region) => region === "001" || values[region] !== values["001"]);
    return recordOf(regions, (region) => (rule === "minDays" ? Number(values[region]) : DAYS.indexOf(values[region])));
  });
}

mkdirSync(TARGET, { recursive: true });
for (const locale of LOCALES.filter((name) => name !== "en"))
  writeFileSync(`${TARGET}/${locale}.json`, JSON.stringify(cut(locale)));
writeFileSync(`${TARGET}/index.json`, JSON.stringify({ locales: LOCALES, week: weekRules(), english: cut("en") }));
