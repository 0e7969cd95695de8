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

        for (var i = 0; i < m_vCharacterBOTs?.Length; i++)
        {
            if (m_vCharacterBOTs[i].OrNull() is { } vBot)
                Follow(vBot, m_vMainChar, i);
        }
    }

    public void BotResetPOS(Vector3 vPOS)
    {
        for (var i = 0; Mode is TerritoryMode && i < m_vCharacterBOTs?.Length; i++)
            m_vCharacterBOTs[i].OrNull()?.ResetPOS(PlaceBehind(vPOS, i));
    }

    // All on one spot would run from there as one bundle, with their names in one another.
    private Vector3 PlaceBehind(Vector3 vLeader, int iBot)
    {
        var vPlace = new Vector3(iBot % 2 == 0 ? -1.6f : 1.6f, 0, -0.5f - 1.6f * (iBot / 2));
        var vTurn = Rotations.FromEuler(Vector3.UnitY * (m_vCamera3D.OrNull()?.a_fDIR ?? 0));
        Navigation.IsBlocked(vLeader, vLeader + Vector3.Transform(vPlace, vTurn), out var vEnd);
        return vEnd;
    }

    private void Follow(KQ_CharacterCtrl vBot, KQ_CharacterCtrl vLeader, int iBot)
    {
        var fDistance = vBot.GetDistance(vBot.Owner.Position, vLeader, true, true);
        var fRange = vBot.a_vUnitBaseDB?.GetSeekRange() ?? 0;
        fRange -= fRange > FollowSlack ? FollowSlack : 0;
        var bNear = fDistance < fRange;
        if (!bNear && fDistance <= fRange + FollowSlack)
            return;

        if (bNear && (m_vNetstick.GetMoveDIR() != -1 || vLeader.a_isAutoPlay))
        {
            vBot.PickAutoTarget(PlaceBehind(vLeader.a_vBasePOS, iBot));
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
