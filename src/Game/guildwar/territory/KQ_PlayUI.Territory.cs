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

        foreach (var vBot in m_vCharacterBOTs ?? [])
        {
            if (vBot.Exists())
                UpdateFollowingBot(vBot, m_vMainChar);
        }
    }

    /// <summary>Moves the bots to a place where the player has been moved.</summary>
    public void BotResetPOS(Vector3 vPOS)
    {
        if (Mode is not TerritoryMode)
            return;

        foreach (var vBot in m_vCharacterBOTs ?? [])
            vBot.OrNull()?.ResetPOS(vPOS);
    }

    /// <summary>
    /// Lets a bot fight freely while it is near the player, and calls it back when it is far away. In between, the bot
    /// continues as before.
    /// </summary>
    private void UpdateFollowingBot(KQ_CharacterCtrl vBot, KQ_CharacterCtrl vLeader)
    {
        float fDistance = vBot.GetDistance(vBot.Owner.Position, vLeader, bApplyRadius: true, bIgnoreY: true);
        float fNearRadius = vBot.a_vUnitBaseDB?.GetSeekRange() ?? 0;
        if (fNearRadius > FollowTolerance)
            fNearRadius -= FollowTolerance;

        if (fDistance < fNearRadius)
            LetFight(vBot, vLeader);
        else if (fDistance > fNearRadius + FollowTolerance)
            CallBack(vBot, vLeader);
    }

    /// <summary>Lets a bot fight freely. Without enemies, it walks along with the player.</summary>
    private void LetFight(KQ_CharacterCtrl vBot, KQ_CharacterCtrl vLeader)
    {
        bool bLeaderMoves = m_vNetstick.GetMoveDIR() != KQ_JoystickCtrl.m_iDirectionNone || vLeader.a_isAutoPlay;
        if (bLeaderMoves)
            WalkWhenIdle(vBot, vLeader.a_vBasePOS);
        else
            StayWhenIdle(vBot);

        vBot.ResetAutoNavBASE(vUNIT: null);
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
