/**
 * Browsers that translate the page put elements of their own in the place of its texts, and no change of a text would be
 * seen there any more. So each text takes its place back when it changes, and is translated anew.
 */
export function renewTranslations(): void {
  // To look out for them slows labels down. Who reads the page's own language is offered none.
  if (navigator.language.startsWith(document.documentElement.lang)) return;
  const translations = new WeakMap<Node, ChildNode>();
  const changes = new MutationObserver((records) => {
    for (const { target } of records) {
      translations.get(target)?.replaceWith(target);
      translations.delete(target);
    }
  });
  const replacements = new MutationObserver((records) => {
    for (const { addedNodes, removedNodes, previousSibling, nextSibling } of records) {
      const [text] = removedNodes;
      if (!(text instanceof Text)) continue;
      // Some put theirs in first, and then take the text out.
      const neighbours = [...addedNodes, previousSibling, nextSibling];
      const translation = neighbours.find((node) => node?.nodeName === 'FONT');
      if (!translation) continue;
      translations.set(text, translation as ChildNode);
      changes.observe(text, { characterData: true });
    }
  });
  replacements.observe(document.body, { childList: true, subtree: true });
}
