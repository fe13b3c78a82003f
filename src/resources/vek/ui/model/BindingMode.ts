/** In which directions, and how often, a binding carries values. */
const BindingMode = { OneWay: "OneWay", TwoWay: "TwoWay", OneTime: "OneTime" } as const;
type BindingMode = keyof typeof BindingMode;

export default BindingMode;
