/*
 * Leaves the page at once for the address computed from its own.
 */
import { getReturnAddress } from './return-address';

location.href = getReturnAddress(location);
