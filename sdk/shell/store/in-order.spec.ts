/*
 * Runs inOrder inside a real store whose handlers append names to a list, so that the list itself
 * shows in which order the steps took effect. Some steps append the length that the list has at
 * that moment, which shows whether the work before them was already done.
 */
import { Injectable } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Action, State, StateContext, Store } from '@ngxs/store';
import { delay, of } from 'rxjs';
import { provideTestStore } from '../testing/test-store';
import { inOrder } from './in-order';

class Add {
  static readonly type = 'add';
  constructor(readonly name: string) {}
}
class AddLater {
  static readonly type = 'add later';
  constructor(readonly name: string) {}
}
class AddAll {
  static readonly type = 'add all';
}
class Fail {
  static readonly type = 'fail';
}

type Context = StateContext<{ names: string[] }>;

@State({ name: 'list', defaults: { names: [] } })
@Injectable()
class ListState {
  @Action(Add)
  add(ctx: Context, { name }: Add) {
    ctx.patchState({ names: [...ctx.getState().names, name] });
  }
  @Action(AddLater)
  addLater(ctx: Context, { name }: AddLater) {
    // The stream ends only in a later turn of the event loop, and the name is added after that.
    return inOrder(ctx, () => of(0).pipe(delay(0)), new Add(name));
  }
  @Action(AddAll)
  addAll(ctx: Context) {
    // Reads the state when its turn comes: '0' on the empty list, '2' after 'a', and '4' after
    // 'b'.
    const count = () => this.add(ctx, new Add(`${ctx.getState().names.length}`));
    return inOrder(ctx, count, new Add('a'), count, new AddLater('b'), count);
  }
  @Action(Fail)
  fail(ctx: Context) {
    const refuse = () => {
      throw new Error('no');
    };
    // The throw happens inside defer, which makes it an error of the stream, so concat never gets
    // to the step that adds 'b'.
    return inOrder(ctx, new Add('a'), refuse, new Add('b'));
  }
}

describe('inOrder', () => {
  let store: Store;
  const names = () => store.snapshot().list.names;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideTestStore([ListState])] });
    store = TestBed.inject(Store);
  });

  it('takes each step when the one before has been handled', async () => {
    const done = new Promise<void>((resolve) => store.dispatch(new AddAll()).subscribe(resolve));
    // Everything before AddLater runs synchronously within the dispatch; 'b' and the last count
    // wait for its timer.
    expect(names()).toEqual(['0', 'a', '2']);
    await done;
    expect(names()).toEqual(['0', 'a', '2', 'b', '4']);
  });

  it('stops at a step that fails, and tells whoever dispatched', () => {
    const failed = vi.fn();
    store.dispatch(new Fail()).subscribe({ error: failed });
    expect(failed).toHaveBeenCalledWith(new Error('no'));
    expect(names()).toEqual(['a']);
  });
});
