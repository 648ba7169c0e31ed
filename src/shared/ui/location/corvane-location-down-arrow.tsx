import arrow from '#assets/images/tech-address-down-arrow.svg';

/** Follows the name of a place that can be changed. */
export const CorvaneLocationDownArrow = () => (
  <img src={arrow} width={10} height={13} style={{ flex: 'none' }} alt="" />
);
