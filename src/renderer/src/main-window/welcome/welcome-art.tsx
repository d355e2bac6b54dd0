import { useMemo } from 'react';
import { BrandMark } from '../../ui/brand-mark';
import { cn } from '../../ui/cn';
import { FIELD, streamlines } from './wind-field';

/** Wind around the vane: one gust as a greeting, and a breeze for as long as it is `blowing`. */
export function WelcomeArt({ blowing }: { blowing: boolean }) {
  const lines = useMemo(streamlines, []);
  const { width, height, vane } = FIELD;
  return (
    <div
      aria-hidden
      className="pointer-events-none relative size-full overflow-hidden mask-y-from-75% mask-y-to-100%"
    >
      <svg
        aria-hidden
        viewBox={`${-width / 2} ${-height / 2} ${width} ${height}`}
        width={width}
        height={height}
        className="absolute top-1/2 left-1/2 max-w-none -translate-1/2"
      >
        <defs>
          <linearGradient id="wind" gradientUnits="userSpaceOnUse" x1={-900} x2={900} y1={0} y2={0}>
            <stop offset="0" stopColor="#8e9bff" stopOpacity="0" />
            <stop offset="0.34" stopColor="#8e9bff" />
            <stop offset="0.62" stopColor="#a9ecc0" />
            <stop offset="1" stopColor="#f7fbf6" stopOpacity="0" />
          </linearGradient>
          <radialGradient id="calm">
            <stop offset="0" stopColor="#8e9bff" stopOpacity="0.13" />
            <stop offset="1" stopColor="#8e9bff" stopOpacity="0" />
          </radialGradient>
        </defs>
        <circle r={vane * 4.5} fill="url(#calm)" />
        <g fill="none" stroke="url(#wind)">
          {lines.map(({ path, strength }) => (
            <path key={path} d={path} strokeOpacity={0.04 + 0.86 * strength} />
          ))}
        </g>
        <g fill="none" stroke="url(#wind)" strokeWidth="1.6" strokeLinecap="round">
          {lines.map(
            ({ path, strength }, index) =>
              index % 3 === 1 && (
                <path
                  key={path}
                  d={path}
                  pathLength={1000}
                  strokeOpacity={0.2 + 0.8 * strength}
                  strokeDasharray="120 2000"
                  strokeDashoffset={160}
                  className={cn(
                    'motion-safe:animate-gust',
                    blowing && '[animation-iteration-count:infinite]',
                  )}
                  style={{ animationDelay: `${((index * 7) % 17) * 110}ms` }}
                />
              ),
          )}
        </g>
      </svg>
      <BrandMark className="absolute top-1/2 left-1/2 size-16 -translate-1/2" />
    </div>
  );
}
