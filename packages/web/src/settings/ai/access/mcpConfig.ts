/** What a desktop program needs to reach the archive: its own bridge to servers elsewhere, and the key. */
export const mcpConfig = (address: string, secret: string) =>
  JSON.stringify(
    {
      mcpServers: {
        zandro: {
          command: 'npx',
          args: ['mcp-remote', address, '--header', `Authorization: Bearer ${secret}`],
        },
      },
    },
    null,
    2,
  )
