/*
 * Shows why a certificate was refused, with the details from the page's parameters; the texts are
 * filled in at once, and just the retry waits for deviceready.
 */
import { byId } from "./js/elements";
import {
  getErrorType,
  getGETParameters,
  getHTMLEscapedUrl,
  retryOnReturn,
  showError,
  updatePageUrl,
} from "./js/errorPage";
import { fillTexts } from "./js/pageTexts";

const TEXTS = new Map([
  ["Err_Type_ServerCertificateNotTrust", "CERTIFICATE_ERROR_SERVER_CERTIFICATE_NOT_TRUST"],
  [
    "Err_Type_ServerCertificateCommonNameDoesNotMatchURL",
    "CERTIFICATE_ERROR_SERVER_CERTIFICATE_COMMON_NAME_DOES_NOT_MATCH_URL",
  ],
]);

/**
 * The defaults replace absent parameters, not empty ones.
 */
const { errorMessage = "The certificate is invalid. Further details are not available", cert = "N/A" } =
  getGETParameters();

updatePageUrl();
byId("errorMessage").innerHTML = getHTMLEscapedUrl(errorMessage);
byId("certificate").innerHTML = getHTMLEscapedUrl(cert);
fillTexts();
showError(TEXTS.get(getErrorType()) ?? "CERTIFICATE_ERROR");
document.addEventListener("deviceready", retryOnReturn);
