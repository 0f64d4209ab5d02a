/** Whether the page runs in a browser that can't show the model well. */
export const oldBrowser = {
  get isIE(): boolean {
    return navigator.userAgent.includes('Trident');
  },
};
