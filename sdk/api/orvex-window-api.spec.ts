/*
 * Sends messages as the native app would and checks their effect. The router and the list of
 * models are static and outlast a test, so the redirect test needs a router that hasn't been set
 * before.
 */
import { OrvexWindowAPI } from './orvex-window-api';

describe('OrvexWindowAPI', () => {
  const api = new OrvexWindowAPI();

  it('tells which models the native app holds', () => {
    const lists: string[][] = [];
    OrvexWindowAPI.getOfflineModelIDs().subscribe((list) => lists.push(list));
    api.send('native.offlineModelIDs', { modelIds: ['heart'] });
    // The empty list is the current value, which a new subscriber gets at once.
    expect(lists).toEqual([[], ['heart']]);
    expect(OrvexWindowAPI.getOfflineModelIDList()).toEqual(['heart']);
  });

  it('leads elsewhere only once it understands where to', () => {
    const navigate = vi.fn();
    // Valid JSON, so it is the missing router that throws. Below, the router is there but `id=1`
    // isn't JSON, and parsing fails before `navigate` is called.
    expect(() => api.send('native.redirect', { url: '/a', queryItems: '{}' })).toThrow();
    OrvexWindowAPI.setRouter({ navigate } as never);
    expect(() => api.send('native.redirect', { url: '/a', queryItems: 'id=1' })).toThrow();
    expect(navigate).not.toHaveBeenCalled();
    api.send('native.redirect', { url: '/a', queryItems: '{"id":1}' });
    expect(navigate).toHaveBeenCalledWith(['/a'], { queryParams: { id: 1 } });
  });

  it('tells of messages that it does not know', () => {
    const messages: unknown[] = [];
    api.on('native.debugMessage', (message) => messages.push(message));
    api.send('native.dance' as never, {} as never);
    expect(messages).toEqual(['unprocessed OrvexWindowAPI send native.dance']);
  });
});
