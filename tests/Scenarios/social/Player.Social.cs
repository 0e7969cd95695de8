namespace Orvane.Scenarios;

public sealed partial class Player
{
    /// <summary>Whether a line of this player's chat has these words.</summary>
    public bool HasRead(string words) =>
        Ask(() => KQ_ChattingMGR.a_inst.a_vChatLog.Exists(line => ColourTags.Strip(line.a_strMSG).Contains(words)));

    /// <summary>For a player who has a hero and has just started his game again.</summary>
    public Player ReturnToTown()
    {
        Persist(() => ScenesSeen.Contains(KQ_Constant.m_strSceneTown));
        return SettleInTown();
    }
}
