/** A kit component's props where its class name is a text, to which the styles here are added. */
export type Styled<Props> = Omit<Props, 'className'> & { className?: string };
