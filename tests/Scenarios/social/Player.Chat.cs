namespace Orvane.Scenarios;

// Contains steps in the chat window.
public sealed partial class Player
{
    /// <summary>The lines in the open chat window, the oldest first.</summary>
    public List<string> ChatLines => [.. ChatItems.Select(item => item.m_vChatItem.PlainText)];

    internal IEnumerable<KQ_ChatItemCtrl> ChatItems =>
        InGame(() => KQ_UIBase.a_vCurrentUI!.a_vChattingCTRL!.Owner.FindAll<KQ_ChatItemCtrl>());

    /// <summary>The text in the input field of the chat window.</summary>
    public string ChatDraft => Widget("popup_chat/words").Get<TextField>()!.Text;

    public void OpenChat()
    {
        WaitAndTap("chat");
        Wait(0.3f);
    }

    /// <summary>Types a line into the open chat window, and sends it.</summary>
    public void Say(string text)
    {
        Type(text);
        Press(Key.Enter);
    }

    /// <summary>Opens the whispers with a player in the open chat window.</summary>
    public void OpenWhispersWith(string nickname)
    {
        WaitAndTap("whisperTab");
        WaitAndTap("newWhisper");
        WaitForText("Search by name to find others.");
        Say(nickname);
        WaitAndTap("whisper");
        WaitFor(() => CanTap("sendWhisper"));
    }
}
