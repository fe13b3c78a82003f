/** Whose filters they are. Bindings keep the two sets apart and apply their union. */
const FilterType = { Application: "Application", Control: "Control" } as const;
type FilterType = keyof typeof FilterType;

export default FilterType;
