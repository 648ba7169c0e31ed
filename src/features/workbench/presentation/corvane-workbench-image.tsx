const artwork = import.meta.glob<string>('../../../assets/workbench/*.svg', {
  eager: true,
  import: 'default',
  query: '?url',
});

export type WorkbenchArtwork =
  | 'customer_reviews'
  | 'income_details'
  | 'location_pin'
  | 'my_activity'
  | 'pending_order_list'
  | 'schedule_management'
  | 'service_projects'
  | 'today_income'
  | 'today_orders';

interface CorvaneWorkbenchImageProps {
  name: WorkbenchArtwork;
  /** 20 beside a figure, 44 on the tile of a tool. */
  size: number;
}

/** A picture of the technician's workbench. The text beside it says what it means. */
export const CorvaneWorkbenchImage = ({ name, size }: CorvaneWorkbenchImageProps) => (
  <img
    src={artwork[`../../../assets/workbench/${name}.svg`]}
    width={size}
    height={size}
    style={{ flex: 'none', objectFit: 'contain' }}
    alt=""
  />
);
