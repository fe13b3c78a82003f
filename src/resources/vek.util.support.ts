import jQuery from "vek/ui/thirdparty/jquery";

const hasDisplay = (value: string) => CSS.supports("display", value);
const flags = {
  flexBoxLayout: hasDisplay("-webkit-box") || hasDisplay("-moz-box"),
  newFlexBoxLayout: hasDisplay("flex"),
  ie10FlexBoxLayout: hasDisplay("-ms-flexbox"),
};

/** What the browser can do; the DOM-query library's record of the same name. */
const support = Object.assign(jQuery.support as object, flags, {
  flexBoxPrefixed: !flags.newFlexBoxLayout,
  hasFlexBoxSupport: Object.values(flags).includes(true),
  /** The Core decides it when it starts. */
  useFlexBoxPolyfill: false,
});

declare global {
  interface VekUtil {
    support: typeof support;
  }
}

vek.util.support = support;

export default support;
