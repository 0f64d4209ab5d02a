/** Every file of the package as a data address, by its path from the page. */
declare const LOCAL_FILES: Record<string, string>;

/**
 * For browsers that let no file read another: what the page reads or draws comes out of this script instead. Without a
 * story in the address, the sample opens.
 */
export const toData = (address: string | URL) =>
  LOCAL_FILES[`${address}`.replace(/^\.\//, '')] ?? address;

const { open } = XMLHttpRequest.prototype;
XMLHttpRequest.prototype.open = function (method: string, address: string | URL) {
  open.call(this, method, toData(address), true);
};

const { set, ...source } = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!;
Object.defineProperty(HTMLImageElement.prototype, 'src', {
  ...source,
  set(address: string) {
    set!.call(this, toData(address));
  },
});

if (self === top) location.hash ||= '#/?id=production/maleAdult/heart';
