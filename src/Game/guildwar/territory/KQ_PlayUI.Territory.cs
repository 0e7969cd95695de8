namespace Orvane.Game;

// The bots of a territory battle: they stay near the player, and come along when the player is moved to another place.
public partial class KQ_PlayUI
{
    /// <summary>
    /// Distance between the radius in which bots fight freely and the radius from which they are called back. In
    /// between, they continue as before, so that they don't change their mind all the time.
    /// </summary>
    private const float FollowTolerance = 5;

    /// <summary>Number of waves that the player has won in this territory battle.</summary>
    [NotContent]
    public int a_iTerritoryStage { get; set; }

    /// <summary>
    /// Lets the bots fight on their own while they are near the player, and calls them back if they are not.
    /// </summary>
    public void UpdateToFollow()
    {
        if (Mode is not TerritoryMode || !m_vMainChar.Exists())
            return;

        for (int i = 0; i < m_vCharacterBOTs?.Length; i++)
        {
            var vBot = m_vCharacterBOTs[i].OrNull();
            if (vBot != null)
                UpdateFollowingBot(vBot, m_vMainChar, i);
        }
    }

    /// <summary>Moves the bots to a place where the player has been moved.</summary>
    public void BotResetPOS(Vector3 vPOS)
    {
        if (Mode is not TerritoryMode)
            return;

        for (int i = 0; i < m_vCharacterBOTs?.Length; i++)
            m_vCharacterBOTs[i].OrNull()?.ResetPOS(PlaceBehind(vPOS, i));
    }

    /// <summary>
    /// Returns a bot's place behind the player, in two columns. If all bots used the same place, they would overlap.
    /// </summary>
    private Vector3 PlaceBehind(Vector3 vLeader, int iBot)
    {
        float fSide = iBot % 2 == 0 ? -1.6f : 1.6f;
        int iRow = iBot / 2;
        var vOffset = new Vector3(fSide, 0, -0.5f - 1.6f * iRow);
        var vCameraTurn = Rotations.FromEuler(Vector3.UnitY * (m_vCamera3D.OrNull()?.a_fDIR ?? 0));

        // If a wall is in the way, this returns the last place in front of it.
        Navigation.IsBlocked(vLeader, vLeader + Vector3.Transform(vOffset, vCameraTurn), out var vPlace);
        return vPlace;
    }

    /// <summary>
    /// Lets a bot fight freely while it is near the player, and calls it back when it is far away. In between, the bot
    /// continues as before.
    /// </summary>
    private void UpdateFollowingBot(KQ_CharacterCtrl vBot, KQ_CharacterCtrl vLeader, int iBot)
    {
        float fDistance = vBot.GetDistance(vBot.Owner.Position, vLeader, bApplyRadius: true, bIgnoreY: true);
        float fNearRadius = vBot.a_vUnitBaseDB?.GetSeekRange() ?? 0;
        if (fNearRadius > FollowTolerance)
            fNearRadius -= FollowTolerance;

        if (fDistance < fNearRadius)
            LetFight(vBot, vLeader, iBot);
        else if (fDistance > fNearRadius + FollowTolerance)
            CallBack(vBot, vLeader);
    }

    /// <summary>Lets a bot fight freely. Without enemies, it walks along behind the player.</summary>
    private void LetFight(KQ_CharacterCtrl vBot, KQ_CharacterCtrl vLeader, int iBot)
    {
        bool bLeaderMoves = m_vNetstick.GetMoveDIR() != KQ_JoystickCtrl.m_iDirectionNone || vLeader.a_isAutoPlay;
        if (bLeaderMoves)
            WalkWhenIdle(vBot, PlaceBehind(vLeader.a_vBasePOS, iBot));
        else
            StayWhenIdle(vBot);

        vBot.ResetAutoNavBASE(null);
    }

    /// <summary>Makes a bot return to the player, even if it is fighting.</summary>
    private static void CallBack(KQ_CharacterCtrl vBot, KQ_CharacterCtrl vLeader)
    {
        // The bot gives up the place to which it was going, and follows the player instead.
        StayWhenIdle(vBot);
        vBot.ResetAutoNavBASE(vLeader);
    }

    /// <summary>Makes a bot go to a place when it has no enemies.</summary>
    private static void WalkWhenIdle(KQ_CharacterCtrl vBot, Vector3 vPlace)
    {
        vBot.PickAutoTarget(vPlace);

        // The bot starts at once, not after its usual pause.
        vBot.ResetAITime();
    }

    /// <summary>Makes a bot stay where it is when it has no enemies.</summary>
    private static void StayWhenIdle(KQ_CharacterCtrl vBot)
    {
        vBot.PickAutoTarget(vBot.Owner.Position);

        // Allows ResetAITime to end the bot's pause once more, when the player moves again.
        vBot.a_bResetAITime = true;
    }
}
