/*
 * Opens the booking page from elsewhere, loading its code through a dynamic import so that callers
 * don't pull the page into their own bundle.
 */
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';
import type { BookingRequest } from './application/booking-controller.ts';

export type { BookingRequest };

const bookingPage = lazyPage(() =>
  import('./presentation/customer-booking-page.tsx').then((module) => module.CustomerBookingPage),
);

/** Where a customer books a service. */
export const openBooking = (navigator: Navigator, request: BookingRequest) =>
  navigator.push(bookingPage({ request }), { name: 'booking' });
