namespace Orvane.Game;

// The gauges of bosses and opponents, and who belongs to the party.
public partial class KQ_GamePanelCtrl
{
    private const int m_iUseMoveToBossBTN = 100;
    private const int m_iNoUnitGaugeHP = 254;

    /// <summary>By a spawn row's gauge index; all start hidden.</summary>
    public KQ_GaugeCtrl?[]? m_vUnitGaugeHPs;

    /// <summary>Each leads to the boss that has claimed it; all start hidden.</summary>
    public SceneObject?[]? m_vMoveToBossBTNs;

    /// <summary>The gauges of the party's slots.</summary>
    public KQ_GaugeCtrl?[]? m_vBotHP;

    /// <summary>The members' ids in the order in which they came, the main character first.</summary>
    public List<long> a_vPartyMemberNo { get; } = [];

    /// <summary>The life of all the stage's bosses together.</summary>
    [NotContent]
    public int a_iRaidBossHP { get; set; }

    public void SetPartyMemberUnitID(long lUnitID)
    {
        if (!a_vPartyMemberNo.Contains(lUnitID))
            a_vPartyMemberNo.Add(lUnitID);
    }

    /// <param name="iGauge">From 100 on the unit also claims a button that leads to it; 255 is no gauge.</param>
    public void ResetUnitGaugeHP(KQ_UnitBase? vUnit, string? strNameKey, int iGauge)
    {
        if (!vUnit.Exists() || iGauge > m_iNoUnitGaugeHP)
            return;

        if (iGauge >= m_iUseMoveToBossBTN && !vUnit.a_vMoveToBossBTN.Exists())
        {
            vUnit.a_vMoveToBossBTN = m_vMoveToBossBTNs?.FirstOrDefault(vButton => vButton.OrNone()?.Active == false);
            vUnit.a_vMoveToBossBTN.OrNone()?.SetActive(true);
        }

        if (m_vUnitGaugeHPs.At(iGauge % m_iUseMoveToBossBTN).OrNone() is not { } vGauge)
            return;

        vUnit.a_bCheckUnitUI = false;
        vUnit.ResetUnitUI(vGauge, null, null, ResetRealTimeRaidGauge(vUnit.a_vUnitBaseDB?.a_iID ?? 0), null);
        vGauge.ResetNameKEY(strNameKey);
        vUnit.a_bHideUnitUIOnDIE = true;
        a_strBossNameKey = strNameKey ?? "";
        Stage.OrNone()?.m_vCamera3D.OrNone()?.a_vChief = vUnit;
    }

    public void ResetUnitGauge(bool bShow)
    {
        foreach (var vGauge in m_vUnitGaugeHPs ?? [])
            vGauge.OrNone()?.Owner.SetActive(bShow);
    }

    /// <summary>The opponent of an arena or a duel gets the gauge that mirrors the player's.</summary>
    public void ResetBotUI(KQ_CharacterCtrl? vBOT, int iIndex)
    {
        if (!vBOT.Exists())
            return;

        if (m_vBotHP.At(iIndex).OrNone() is { } vGauge)
        {
            vBOT.a_bCheckUnitUI = false;
            vBOT.ResetUnitUI(vGauge, null, null, null, null);
        }

        ResetRealtimeGauge(vBOT);
    }

    public void MoveToBoss(int iButton)
    {
        if (m_vMoveToBossBTNs.At(iButton).OrNone() is not { } vButton || Stage.OrNone() is not { } vStage || !vStage.a_vMainChar.Exists())
            return;

        var vEnemies = vStage.GetUnitList<KQ_AnimatableUnit>(
            vStage.a_vMainChar, KQ_RelationType.enemy, bCheckAttackable: true, bCheckAlive: true, bCheckSpawnGroup: true,
            bExceptRelationNone: true);
        if (vEnemies?.Find(vUnit => vUnit.a_vMoveToBossBTN == vButton).OrNone() is { } vBoss)
            vStage.MoveMAIN(vBoss);
    }
}
