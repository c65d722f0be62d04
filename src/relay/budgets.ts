/** An allowance: each use takes tokens, which come back one by one. */
export interface Bucket {
  tokens: number;
  at: number;
}

export interface BucketRule {
  burst: number;
  refillMs: number;
}

export function makeBucket({ burst }: BucketRule, now: number): Bucket {
  return { tokens: burst, at: now };
}

/** Takes `count` tokens if there are enough. */
export function take(bucket: Bucket, rule: BucketRule, now: number, count = 1): boolean {
  refill(bucket, rule, now);
  if (bucket.tokens < count) return false;
  bucket.tokens -= count;
  return true;
}

export function refill(bucket: Bucket, { burst, refillMs }: BucketRule, now: number): void {
  bucket.tokens = Math.min(burst, bucket.tokens + Math.max(0, now - bucket.at) / refillMs);
  bucket.at = now;
}

/** A count that starts anew once its time has run out. */
export interface Window {
  count: number;
  at: number;
}

export function countIn(window: Window, lengthMs: number, now: number): number {
  renew(window, lengthMs, now);
  return ++window.count;
}

export function renew(window: Window, lengthMs: number, now: number): void {
  // Thanks to `abs`, the window also ends if the machine's clock is set back.
  if (Math.abs(now - window.at) <= lengthMs) return;
  window.count = 0;
  window.at = now;
}

/** Bytes that a connection may send. Refused bytes are added to `debt`, and too much debt ends the connection. */
export interface ByteBudget {
  tokens: number;
  debt: number;
  at: number;
}

export interface ByteRule {
  largest: number;
  perSecond: number;
  burst: number;
  abuse: number;
}

export function makeByteBudget({ burst }: ByteRule, now: number): ByteBudget {
  return { tokens: burst, debt: 0, at: now };
}

/** Takes the bytes and returns null, or returns the reason why they are refused. */
export function chargeBytes(budget: ByteBudget, rule: ByteRule, bytes: number, now: number): string | null {
  const refill = (rule.perSecond * Math.max(0, now - budget.at)) / 1000;
  budget.at = now;
  budget.tokens = Math.min(rule.burst, budget.tokens + refill);
  budget.debt = Math.max(0, budget.debt - refill);
  if (bytes <= rule.largest && bytes <= budget.tokens) {
    budget.tokens -= bytes;
    return null;
  }
  budget.debt += bytes;
  return bytes > rule.largest ? `oversized (${bytes} bytes)` : 'over the byte budget';
}
