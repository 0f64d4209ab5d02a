/** Hands the user a file. */
export function saveFile(content: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(content);
  link.download = name;
  link.click();
  // The browser reads the address after the click.
  setTimeout(() => URL.revokeObjectURL(link.href));
}

export function saveTextFile(text: string, name: string): void {
  saveFile(new Blob([text], { type: 'text/plain' }), name);
}
