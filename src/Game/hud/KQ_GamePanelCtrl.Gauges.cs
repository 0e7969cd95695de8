namespace Orvane.Game;

// Health gauges of bosses and opponents, and the buttons that lead to bosses.
public partial class KQ_GamePanelCtrl
{
    private const int m_iUseMoveToBossBTN = 100;

    // The highest value that can stand for a gauge. The next one means that a unit has no gauge.
    private const int m_iNoUnitGaugeHP = 254;
    private const int NoGauge = m_iNoUnitGaugeHP + 1;

    /// <summary>Gauges that spawn table rows refer to by index. All are hidden at first.</summary>
    public KQ_GaugeCtrl?[]? m_vUnitGaugeHPs;

    /// <summary>Buttons that make the character run to a boss. A button is hidden until a boss takes it.</summary>
    public SceneObject?[]? m_vMoveToBossBTNs;

    /// <summary>Health gauges of the other party members, by party slot.</summary>
    public KQ_GaugeCtrl?[]? m_vBotHP;

    /// <summary>Unit ids of the party members in the order in which they joined. The main character is first.</summary>
    public List<long> a_vPartyMemberNo { get; } = [];

    /// <summary>Total maximum health of all bosses in the stage.</summary>
    [NotContent]
    public int a_iRaidBossHP { get; set; }

    public void SetPartyMemberUnitID(long lUnitID)
    {
        if (!a_vPartyMemberNo.Contains(lUnitID))
            a_vPartyMemberNo.Add(lUnitID);
    }

    /// <summary>Shows a boss's name and health on one of the boss gauges.</summary>
    /// <param name="iGauge">
    /// Value from the unit's spawn table row: the gauge's index, plus <see cref="m_iUseMoveToBossBTN"/> if the boss
    /// also gets a button that leads to it. <see cref="NoGauge"/> if the unit has none.
    /// </param>
    public void ResetUnitGaugeHP(KQ_UnitBase? vUnit, string? strNameKey, int iGauge)
    {
        if (!vUnit.Exists() || iGauge >= NoGauge)
            return;

        var bHasButton = iGauge >= m_iUseMoveToBossBTN;
        if (bHasButton)
            AssignMoveToBossButton(vUnit);

        var iGaugeIndex = iGauge % m_iUseMoveToBossBTN;
        if (m_vUnitGaugeHPs.At(iGaugeIndex) is { } vGauge)
            ShowBoss(vUnit, strNameKey, vGauge);
    }

    private void ShowBoss(KQ_UnitBase vUnit, string? strNameKey, KQ_GaugeCtrl vGauge)
    {
        var vPhaseBar = ResetRealTimeRaidGauge(vUnit.a_vUnitBaseDB?.a_iID ?? 0);
        AttachGauge(vUnit, vGauge, vPhaseBar);
        vGauge.ResetNameKEY(strNameKey);
        vUnit.a_bHideUnitUIOnDIE = true;
        a_strBossNameKey = strNameKey ?? "";
    }

    public void ResetUnitGauge(bool bShow)
    {
        foreach (var vGauge in m_vUnitGaugeHPs ?? [])
            vGauge.OrNull()?.Owner.SetActive(bShow);
    }

    /// <summary>Shows the health of a bot, or of the opponent in an arena match or duel.</summary>
    public void ResetBotUI(KQ_CharacterCtrl? vBOT, int iIndex)
    {
        if (!vBOT.Exists())
            return;

        if (m_vBotHP.At(iIndex) is { } vGauge)
            AttachGauge(vBOT, vGauge);

        if (Mode is ArenaMode or DuelMode)
            ResetUnitGaugeHP(vBOT, vBOT.a_strNickName, iGauge: 0);
    }

    /// <summary>Makes the main character run to the boss that owns the button.</summary>
    public void MoveToBoss(int iButton)
    {
        if (m_vMoveToBossBTNs.At(iButton) is not { } vButton || Stage is not { } vStage || MainChar is not { } vChar)
            return;

        var vEnemies = vStage.GetUnitList<KQ_AnimatableUnit>(
            vChar,
            KQ_RelationType.enemy,
            bCheckAttackable: true,
            bCheckAlive: true,
            bCheckSpawnGroup: true,
            bExceptRelationNone: true
        );
        var vBoss = vEnemies?.Find(vUnit => vUnit.a_vMoveToBossBTN == vButton);
        if (vBoss.Exists())
            vStage.MoveMAIN(vBoss);
    }

    private void AssignMoveToBossButton(KQ_UnitBase vUnit)
    {
        if (vUnit.a_vMoveToBossBTN.Exists())
            return;

        var vFreeButton = m_vMoveToBossBTNs?.FirstOrDefault(vButton => vButton.Exists() && !vButton.Active);
        vUnit.a_vMoveToBossBTN = vFreeButton;
        vFreeButton?.SetActive(true);
    }

    /// <summary>Makes a gauge of this panel show the unit's health, even if the unit is far away.</summary>
    private static void AttachGauge(
        KQ_UnitBase vUnit,
        KQ_GaugeCtrl vGauge,
        Sprite? vPhaseBar = null,
        SceneObject? vMercenaryButtons = null
    )
    {
        vUnit.a_bCheckUnitUI = false;
        vUnit.ResetUnitUI(vGauge, vGaugeEXP: null, vLevelUI: null, vPhaseBar, vMercenaryButtons);
    }
}
