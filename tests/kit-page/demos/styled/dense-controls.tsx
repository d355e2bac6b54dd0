import { Flame, Heart, Shield } from 'lucide-react';
import { useState } from 'react';
import {
  Choice,
  Group,
  Help,
  Nested,
  Row,
  SwitchRow,
  TEXT_LINK,
  Toggles,
} from '@/renderer/src/ui/dense-controls';

export const title = 'Dense controls';

const PLACES = ['Left', 'Right', 'Floating'].map((label) => ({ value: label, label }));

const ROLES = [
  { value: 'damage', label: 'Damage', icon: <Flame aria-hidden />, title: 'Who deals it' },
  { value: 'healing', label: 'Healing', icon: <Heart aria-hidden /> },
  { value: 'guard', label: 'Guard', icon: <Shield aria-hidden /> },
];

const EIGHT = [1, 2, 3, 4, 5, 10, 15, 30].map((value) => ({ value, label: `${value} min` }));

export default function DenseControlsDemo() {
  const [on, setOn] = useState(true);
  const [place, setPlace] = useState('Right');
  const [roles, setRoles] = useState(['damage']);
  const [minutes, setMinutes] = useState(5);
  return (
    <div className="flex w-80 flex-col gap-4 rounded-lg border bg-deep p-3">
      <Group title="Alerts">
        <SwitchRow
          name="Field bosses"
          title="Five minutes before one appears"
          help="Shows over the game, also while the panel is closed."
          checked={on}
          onChange={setOn}
        />
        <Nested label="Field boss alerts">
          <SwitchRow name="Sound" checked={false} disabled={!on} onChange={() => {}} />
          <Row name="Warn me before">
            <Choice label="Warning" value={minutes} options={EIGHT} onChange={setMinutes} />
          </Row>
        </Nested>
        <Help>Alerts follow the region of your character.</Help>
        <button type="button" className={TEXT_LINK}>
          Place the alerts
        </button>
        <button type="button" disabled className={TEXT_LINK}>
          Can’t be placed now
        </button>
      </Group>
      <Group title="Meter">
        <Row name="Side" title="Where it docks">
          <Choice label="Side" value={place} options={PLACES} onChange={setPlace} />
        </Row>
        <Row name="Players that are shown while the party is in a dungeon">
          <Toggles
            label="Players"
            values={roles}
            options={ROLES}
            onToggle={(role) =>
              setRoles(
                roles.includes(role) ? roles.filter((other) => other !== role) : [...roles, role],
              )
            }
          />
        </Row>
      </Group>
    </div>
  );
}
