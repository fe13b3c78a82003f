import { isEmail, isUrl } from "../../../plugins/common/formats";

/** Whether a text has the form of a launchpad's address or of an e-mail address. */
export default function isLaunchpadOrEmail(value: string): boolean {
  const isAddress = isUrl(value) && isFreeOfMarkup(value);
  console.log(`check URL format: ${isAddress}`);
  console.log(`check email format: ${isEmail(value)}`);
  return isAddress || isEmail(value);
}

function isFreeOfMarkup(address: string): boolean {
  try {
    return !/[<>]/.test(decodeURI(address));
  } catch (error) {
    if (!(error instanceof URIError)) throw error;
    console.log(`Error during decoding the URL: ${error}`);
    return false;
  }
}
