namespace Orvane.Scenarios;

public sealed partial class Player
{
    /// <summary>For a player who has a hero and has just started his game again.</summary>
    public Player ReturnToTown()
    {
        Persist(() => ScenesSeen.Contains(KQ_Constant.m_strSceneTown));
        return SettleInTown();
    }
}
