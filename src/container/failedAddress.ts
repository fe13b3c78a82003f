const SLOT = "containerFailedAddress";

/**
 * The address that this tab has failed to reach last. Anyone can link to an error page and name another one there, which
 * would lead away whoever has just typed a passcode.
 */
export const failedAddress = {
  note(address: string): void {
    try {
      sessionStorage.setItem(SLOT, address);
    } catch (error) {
      // Then the user has to go back there by hand.
      if ((error as Error).name !== "QuotaExceededError") throw error;
    }
  },

  is: (address: string): boolean => sessionStorage.getItem(SLOT) === address,
};
