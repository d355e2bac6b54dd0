import { useId, useState } from 'react';
import type { GuideBoard as Board, GuideSnapshot } from '@/shared/aion2-guides/snapshot';
import { meterClass } from '../aion2/meter/meter-classes';
import type { GuideCharacterChoice } from '../backend/functions/guides';
import type { Answer } from '../backend/use-answer';
import { armoryRegionLabel, guideClassLabel } from '../character/armory/armory-labels';
import { CharacterChoice } from '../character/armory/character-choice';
import { counted } from '../ui/counted';
import { Failure } from '../ui/failure';
import { Button } from '../ui/flat/button';
import { Panel } from '../ui/section';
import { SegmentedControl } from '../ui/segmented-control';
import { GuideBoard, GuideBoardLegend } from './guide-board';
import { GuideFlow } from './guide-flow';
import { guideBoardLabel } from './guide-labels';
import { guideMismatch } from './guide-mismatch';

function ClassIcon({ classId }: { classId: string }) {
  const icon = meterClass(classId)?.icon;
  return icon && <img src={icon} alt="" className="size-7 shrink-0" />;
}

const planned = ({ nodes }: Board) => nodes.filter(({ target }) => target).length;

/** What a guide takes, board by board. */
export function GuidePlan({ snapshot }: { snapshot: GuideSnapshot }) {
  const [chosen, setChosen] = useState(snapshot.selectedBoardId);
  const { boards, classId, region } = snapshot;
  const shown = boards.find(({ id }) => id === chosen) ?? boards[0]!;
  const total = boards.reduce((sum, board) => sum + planned(board), 0);
  return (
    <Panel>
      <header className="flex items-center gap-3 px-4 py-3">
        <ClassIcon classId={classId} />
        <div className="min-w-0">
          <h3 className="truncate font-semibold text-sm">{snapshot.title}</h3>
          <p className="text-muted text-xs">
            {guideClassLabel(classId)} · {armoryRegionLabel(region)} · {total} planned nodes on{' '}
            {counted(boards.length, 'board')}
          </p>
        </div>
      </header>
      <div className="grid gap-3 p-4 @min-[640px]/dialog:grid-cols-[minmax(0,20rem)_minmax(0,1fr)] @min-[640px]/dialog:grid-rows-[auto_1fr] @min-[640px]/dialog:gap-x-4">
        {boards.length > 1 && (
          <SegmentedControl
            label="Board"
            value={shown.id}
            options={boards.map((board) => ({
              value: board.id,
              label: `${guideBoardLabel(board.id)} · ${planned(board)}`,
            }))}
            onChange={setChosen}
          />
        )}
        <div className="aspect-square w-full max-w-80 overflow-hidden rounded-lg @min-[640px]/dialog:col-start-1 @min-[640px]/dialog:row-span-2 @min-[640px]/dialog:row-start-1">
          <GuideBoard
            simulated
            drawing={{
              snapshot,
              boardId: shown.id,
              showRemaining: true,
              completedNodeIds: [],
              currentNodeIds: [],
            }}
          />
        </div>
        <GuideBoardLegend path={false} />
      </div>
    </Panel>
  );
}

interface GuideSetupProps {
  snapshot: GuideSnapshot;
  choices: Answer<GuideCharacterChoice[]>;
  /** Null for an active character of which only the name is known. */
  activeCharacterId?: string | null;
  busy: boolean;
  error: string | null;
  onStart: (characterId: string) => void;
  onBack: () => void;
  onLink: () => void;
}

const home = ({ serverName, region }: GuideCharacterChoice) =>
  `${serverName} · ${armoryRegionLabel(region)}`;

/** Chooses who follows a guide, and starts it. */
export function GuideSetup({
  snapshot,
  choices,
  activeCharacterId,
  busy,
  error,
  onStart,
  onBack,
  onLink,
}: GuideSetupProps) {
  const [choice, setChoice] = useState('');
  const [step, setStep] = useState<0 | 1>(0);
  const group = useId();

  const characters = choices.value ?? [];
  const compatible = characters.filter((character) => character.compatible);
  const active = characters.find(({ characterId }) => characterId === activeCharacterId);
  const only = activeCharacterId === undefined && compatible.length === 1 && compatible[0];
  const preset = active?.compatible ? active : only || undefined;
  const selected = choice ? compatible.find(({ characterId }) => characterId === choice) : preset;
  // A character that was picked and can no longer follow the guide leaves the choice open again.
  const choiceNeeded = compatible.length > 1 || (compatible.length === 1 && !(preset && selected));
  const reviewing = selected !== undefined && (!choiceNeeded || step === 1);
  const returning = reviewing && choiceNeeded;
  const mismatch = active && !active.compatible ? guideMismatch(active, snapshot) : null;

  function body() {
    if (!choices.known) {
      return choices.failed ? (
        <div className="flex items-center gap-3 text-sm">
          <p role="alert">Could not check your linked characters.</p>
          <Button size="sm" onClick={choices.retry}>
            Retry
          </Button>
        </div>
      ) : (
        <p className="text-muted text-sm">Checking characters…</p>
      );
    }
    return (
      <>
        {mismatch && !selected && (
          <p role="status" className="text-sm text-warning">
            {mismatch}
          </p>
        )}
        {!reviewing && compatible.length > 0 && (
          <div role="radiogroup" aria-label="Character" className="grid gap-2 sm:grid-cols-2">
            {compatible.map((character) => (
              <CharacterChoice
                key={character.characterId}
                group={group}
                value={character.characterId}
                name={character.name}
                detail={home(character)}
                classId={character.classId}
                selected={character === selected}
                disabled={busy}
                onSelect={() => {
                  setChoice(character.characterId);
                  setStep(0);
                }}
              />
            ))}
          </div>
        )}
        {compatible.length === 0 && (
          <NobodyFits
            snapshot={snapshot}
            characters={characters}
            explained={mismatch !== null}
            onLink={onLink}
          />
        )}
      </>
    );
  }

  return (
    <GuideFlow
      title={reviewing ? 'Use guide' : 'Choose character'}
      steps={choiceNeeded ? ['Character', 'Review'] : ['Review']}
      step={returning ? 1 : 0}
      busy={busy}
      onBack={returning ? () => setStep(0) : onBack}
      onCancel={onBack}
      action={
        selected && (
          <Button
            variant="primary"
            disabled={busy}
            onClick={() => (reviewing ? onStart(selected.characterId) : setStep(1))}
          >
            {reviewing ? (busy ? 'Opening…' : 'Use guide') : 'Continue'}
          </Button>
        )
      }
    >
      <GuidePlan snapshot={snapshot} />
      {reviewing && (
        <div className="bv-card flex items-center gap-3 rounded-2xl px-4 py-3">
          <ClassIcon classId={selected.classId} />
          <div className="min-w-0">
            <p className="truncate font-semibold text-sm">{selected.name}</p>
            <p className="truncate text-muted text-xs">{home(selected)}</p>
          </div>
        </div>
      )}
      {body()}
      <Failure className="text-sm">{error}</Failure>
    </GuideFlow>
  );
}

interface NobodyFitsProps {
  snapshot: GuideSnapshot;
  characters: readonly GuideCharacterChoice[];
  /** The active character's own reasons are told already. */
  explained: boolean;
  onLink: () => void;
}

function NobodyFits({ snapshot, characters, explained, onLink }: NobodyFitsProps) {
  const wanted = `${guideClassLabel(snapshot.classId)} in ${armoryRegionLabel(snapshot.region)}`;
  return (
    <>
      {!explained && (
        <div role="status" className="flex flex-col gap-1 text-muted text-sm">
          <p>
            A guide is followed by one of your Armory-linked characters
            {characters.length > 0
              ? `, and none of yours is a ${wanted}.`
              : '. You have none linked yet.'}
          </p>
          {characters.map((character) => {
            const reasons = guideMismatch(character, snapshot);
            return reasons && <p key={character.characterId}>{reasons}</p>;
          })}
        </div>
      )}
      <Button className="self-start" onClick={onLink}>
        Open character profile
      </Button>
    </>
  );
}
