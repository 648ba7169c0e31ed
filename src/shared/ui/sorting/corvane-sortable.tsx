import {
  type Announcements,
  closestCenter,
  DndContext,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  rectSortingStrategy,
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import { type ComponentProps, createContext, type ReactNode, useContext } from 'react';
import { selectionClick } from '#runtime/haptics.ts';
import styles from './corvane-sortable.module.css';

interface CorvaneSortableProps {
  /** Of the things in their order. */
  ids: readonly string[];
  /** Something was put down in another place: `from` there, `to` here. */
  onMoved: (from: number, to: number) => void;
  layout: Layout;
  children: ReactNode;
}

type Layout = 'list' | 'grid';
const LayoutContext = createContext<Layout>('grid');

/**
 * Lets people put things in order by dragging. The rows of a list have a handle for it. In a grid things come along after
 * a moment, so that a finger can scroll.
 *
 * ```tsx
 * <CorvaneSortable ids={photos} onMoved={move} layout="grid">
 *   {photos.map((photo) => <CorvaneSortableItem key={photo} id={photo}>{(button) => <Photo {...button} photo={photo} />}</CorvaneSortableItem>)}
 * </CorvaneSortable>
 * ```
 */
export function CorvaneSortable({ ids, onMoved, layout, children }: CorvaneSortableProps) {
  const sensors = useSensors(
    useSensor(MouseSensor, { activationConstraint: { distance: 6 } }),
    useSensor(TouchSensor, {
      activationConstraint: layout === 'list' ? { distance: 4 } : { delay: 180, tolerance: 8 },
    }),
    useSensor(KeyboardSensor, {
      coordinateGetter: sortableKeyboardCoordinates,
      // Enter opens what lies in a grid.
      keyboardCodes: { start: ['Space'], cancel: ['Escape'], end: ['Space', 'Enter'] },
    }),
  );
  const placeOf = (id: unknown) => ids.indexOf(String(id)) + 1;
  const announcements: Announcements = {
    onDragStart: ({ active }) => `已拿起第 ${placeOf(active.id)} 项`,
    onDragOver: ({ over }) => (over ? `移到第 ${placeOf(over.id)} 位` : undefined),
    onDragEnd: ({ over }) => (over ? `已放到第 ${placeOf(over.id)} 位` : undefined),
    onDragCancel: () => '已取消移动',
  };
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      onDragStart={selectionClick}
      onDragEnd={({ active, over }) => {
        if (over && over.id !== active.id) onMoved(placeOf(active.id) - 1, placeOf(over.id) - 1);
      }}
      accessibility={{
        announcements,
        screenReaderInstructions: { draggable: '按空格键拿起，用方向键移动，再按空格键放下。' },
      }}
    >
      <SortableContext
        items={ids as string[]}
        strategy={layout === 'list' ? verticalListSortingStrategy : rectSortingStrategy}
      >
        <LayoutContext value={layout}>{children}</LayoutContext>
      </SortableContext>
    </DndContext>
  );
}

type HandleProps = Pick<ComponentProps<'button'>, 'aria-describedby'>;

interface CorvaneSortableItemProps {
  id: string;
  enabled?: boolean;
  /** Draws it. The attributes go to a button: in a list to its handle, in a grid to the thing itself. */
  children: (handle: HandleProps, isDragged: boolean) => ReactNode;
}

export function CorvaneSortableItem({ id, enabled = true, children }: CorvaneSortableItemProps) {
  const hasHandle = useContext(LayoutContext) === 'list';
  const { attributes, listeners, setNodeRef, transform, transition, isDragging } = useSortable({
    id,
    disabled: !enabled,
    attributes: { roleDescription: '可排序' },
  });
  return (
    <div
      ref={setNodeRef}
      className={isDragging ? styles.dragged : undefined}
      style={{
        transform: transform ? `translate(${transform.x}px, ${transform.y}px)` : undefined,
        transition,
      }}
      {...(!hasHandle && listeners)}
    >
      {children(hasHandle ? { ...attributes, ...listeners } : attributes, isDragging)}
    </div>
  );
}
