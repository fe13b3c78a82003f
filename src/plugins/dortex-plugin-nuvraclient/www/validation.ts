// A native settings screen loads this page to check what the user has entered.
import { isUrl } from "./formats";

const validationFunction = (key: string, value: string): boolean => key !== "nuvraURL" || isUrl(value);

Object.assign(globalThis, { validationFunction });
