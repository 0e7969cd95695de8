/*
 * Overfills the shared chat log with numbered system notices, then checks its length and newest
 * entry.
 */
namespace Orvane.Game.Tests;

public sealed class ChatLogTests : IDisposable
{
    private readonly AccountClient client = new();

    public void Dispose() => client.Dispose();

    /// <summary>The chat window shows these lines when it opens again.</summary>
    [Fact]
    public void The_game_keeps_only_the_last_45_chat_lines()
    {
        // 50 notices exceed the limit by five, so the log must discard some.
        for (int number = 1; number <= 50; number++)
            KQ_ChatCtrl.SystemNotice($"Line {number}");

        var lines = KQ_ChattingMGR.a_inst.a_vChatLog;
        Assert.Equal(45, lines.Count);
        // New lines go at the end, and colour tags would break the comparison.
        Assert.Equal("Line 50", ColourTags.Strip(lines[^1].a_strMSG));
    }
}
