namespace Orvane.Scenarios;

public sealed partial class Player
{
    /// <summary>Returns whether a line in this player's chat contains the given words.</summary>
    public bool HasRead(string words) =>
        Ask(() => KQ_ChattingMGR.a_inst.a_vChatLog.Exists(line => ColourTags.Strip(line.a_strMSG).Contains(words)));

    /// <summary>True if a text of the game is not in the chat. It is given by its key.</summary>
    public bool HasNotRead(string textKey)
    {
        var text = FindText(textKey);
        return !Ask(() =>
            KQ_ChattingMGR.a_inst.a_vChatLog.Exists(line => text.IsMatch(ColourTags.Strip(line.a_strMSG)))
        );
    }

    /// <summary>Returns to town with a player who has a hero and has just restarted the game.</summary>
    public Player ReturnToTown()
    {
        AcceptQuestionsUntil(() => ScenesSeen.Contains(KQ_Constant.m_strSceneTown));
        return SettleInTown();
    }
}
