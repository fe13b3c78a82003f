import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";

interface NavError extends Declared<typeof NavError> {
  _sErrorCode: string;
}

/** What the navigation service throws, and rejects its results with. */
const NavError = defineClass("vek.ui.generic.app.navigation.service.NavError").extends(
  BaseObject,
  { library: "vek.ui.generic.app", publicMethods: ["getErrorCode"] },
  {
    constructor: function (this: NavError, errorCode: string) {
      BaseObject.call(this);
      this._sErrorCode = errorCode;
    },

    getErrorCode(): string {
      return this._sErrorCode;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.generic.app.navigation.service.NavError": NavError;
  }
}

export default NavError;
