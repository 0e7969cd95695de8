namespace Orvane.Game;

// The guild mates of a territory battle stay near the player, and go where he is taken.
public partial class KQ_PlayUI
{
    private const float FollowSlack = 5;

    /// <summary>The waves that have been beaten.</summary>
    [NotContent]
    public int a_iTerritoryStage { get; set; }

    /// <summary>Companions fight on their own while they are near, and are called back from afar.</summary>
    public void UpdateToFollow()
    {
        if (Mode is not TerritoryMode || !m_vMainChar.Exists())
            return;

        foreach (var vBot in m_vCharacterBOTs ?? [])
        {
            if (vBot.Exists())
                Follow(vBot, m_vMainChar);
        }
    }

    public void BotResetPOS(Vector3 vPOS)
    {
        foreach (var vBot in (Mode is TerritoryMode ? m_vCharacterBOTs : null) ?? [])
            vBot.OrNone()?.ResetPOS(vPOS);
    }

    private void Follow(KQ_CharacterCtrl vBot, KQ_CharacterCtrl vLeader)
    {
        var fDistance = vBot.GetDistance(vBot.Owner.Position, vLeader, true, true);
        var fRange = vBot.a_vUnitBaseDB?.GetSeekRange() ?? 0;
        fRange -= fRange > FollowSlack ? FollowSlack : 0;
        var bNear = fDistance < fRange;
        if (!bNear && fDistance <= fRange + FollowSlack)
            return;

        if (bNear && (m_vNetstick.GetMoveDIR() != -1 || vLeader.a_isAutoPlay))
        {
            vBot.PickAutoTarget(vLeader.a_vBasePOS);
            vBot.ResetAITime();
        }
        else
        {
            vBot.PickAutoTarget(vBot.Owner.Position);
            vBot.a_bResetAITime = true;
        }

        vBot.ResetAutoNavBASE(bNear ? null : vLeader);
    }
}
