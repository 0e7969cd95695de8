namespace Orvane.Game;

// A host's orders to the mercenaries on his party slots, the way back for one who serves, and the points of both.
public partial class KQ_GamePanelCtrl
{
    private const byte NoNotice = 255;

    private static readonly Colour m_vPointColour = new(1, 0.92f, 0.016f, 1);

    /// <summary>By slot: the markers of the confirmed order.</summary>
    public SceneObject?[]? m_vMercenaryAutoSkill,
        m_vMercenaryOnlyBasic;

    /// <summary>Of all order buttons.</summary>
    public TouchArea?[]? m_vMercenarySkillCollider;

    /// <summary>How long they rest after an order.</summary>
    public float m_vColliderDisableTime = 0.3f;

    /// <summary>The first takes the character back.</summary>
    public SceneObject?[]? m_vMercenaryButtons;

    /// <summary>With a tint tween, and a timer that calls <see cref="ResettMercenaryPointEffect"/>.</summary>
    public Label? m_vMercenaryPointLabel;

    public Label? a_vMercenaryPointLabel => m_vMercenaryPointLabel;

    /// <summary>
    /// True when the player serves another, and the mercenary's button stands in for those of automatic play.
    /// </summary>
    public bool ShowMercenaryButton()
    {
        var bServes = KQ_ResMGR.a_inst is { a_eMercenaryType: not KQ_MercenaryType.None, a_lMercenaryHost: > 0 };
        m_vMercenaryButtons.ShowOnly(bServes ? 0 : -1);
        return bServes;
    }

    public void SetMercenarySkill(KQ_IndexCtrl? vIndex) => OrderMercenary(vIndex, bSkill: true);

    public void SetMercenaryBasic(KQ_IndexCtrl? vIndex) => OrderMercenary(vIndex, bSkill: false);

    public void SetColliderDisable() =>
        Array.ForEach(m_vMercenarySkillCollider ?? [], vArea => vArea.OrNull()?.Enabled = false);

    public IEnumerator ColliderActive()
    {
        for (var fWaited = 0f; fWaited < m_vColliderDisableTime; fWaited += Time.Delta)
            yield return null;

        Array.ForEach(m_vMercenarySkillCollider ?? [], vArea => vArea.OrNull()?.Enabled = true);
    }

    public void SetMercenaryState(long lMercenaryID, bool bSkill, bool bComeBack) =>
        SetMercenarySkillButton(lMercenaryID, bSkill, bComeBack);

    public void SetMercenarySkillButton(long lMercenaryID, bool bSkill, bool bComeBack)
    {
        var iSlot = lMercenaryID == 0 ? -1 : Array.LastIndexOf(MercenaryIDs, lMercenaryID);
        m_vMercenaryAutoSkill.At(iSlot).OrNull()?.SetActive(bSkill);
        m_vMercenaryOnlyBasic.At(iSlot).OrNull()?.SetActive(!bSkill);
        if (!bComeBack || iSlot < 0)
            return;

        // His unit would show the buttons again with its other displays.
        m_vMercenarySkillRoot.At(iSlot).OrNull()?.SetActive(false);
        DeleteMercenaryIndex(iSlot);
        if (Stage.OrNull()?.FindCHAR(lMercenaryID).OrNull() is { } vChar)
            AttachSlotGauge(vChar, iSlot);
    }

    public void OnButtonMercenary()
    {
        if (
            Account.GetCharacterDB() is not { } vHero
            || Stage.OrNull() is not { } vStage
            || MainChar.OrNull() is not { } vChar
        )
        {
            return;
        }

        vStage.SendCC_MERCENARY_SKILL_STATE(
            KQ_ResMGR.a_inst.a_lMercenaryHost,
            vChar.a_bUseMercenarySKILL,
            bReply: false,
            (byte)KQ_NotifyType.Update,
            bComeBackPlayer: true
        );
        vChar.a_bMercenaryReward = false;
        vChar.ResetMercenaryHOST(null);
        vStage.CancelMercenary();
        KQ_ResMGR.a_inst.a_lMercenaryHost = 0;
        m_vAutoPlay.ShowOnly((int)vHero.a_eAutoType);
        vChar.SendCC_UNIT(false, true);
    }

    public void DeleteMercenaryIndex(int iIndex)
    {
        if ((uint)iIndex < MercenaryIDs.Length)
            MercenaryIDs[iIndex] = 0;
    }

    /// <summary>0 changes nothing; a 0 is shown by a negative number.</summary>
    public void ResetMercenaryPoint(string strKEY, int iPoint)
    {
        if (iPoint == 0 || m_vMercenaryPointLabel.OrNull()?.Owner is not { } vLabel)
            return;

        vLabel.SetActive(true);
        ResetFormatKEY(m_vMercenaryPointLabel, strKEY, Math.Max(0, iPoint));
        if (iPoint < 0 || vLabel.Get<TintTween>().OrNull() is not { Enabled: false } vTween)
            return;

        vTween.PlayForward();
        vLabel.Get<KQ_TimerCtrl>().OrNull()?.Enabled = true;
        vLabel.Get<SoundSource>().OrNull()?.Play();
    }

    public void ResettMercenaryPointEffect()
    {
        if (m_vMercenaryPointLabel.OrNull() is not { } vLabel)
            return;

        vLabel.Owner.Get<TintTween>().OrNull()?.Enabled = false;
        vLabel.Owner.Get<TintTween>().OrNull()?.ResetToStart();
        vLabel.Owner.Get<KQ_TimerCtrl>().OrNull()?.Enabled = false;
        vLabel.Colour = m_vPointColour;
    }

    /// <summary>They stand in the list of players, or where there is none in the party's slots.</summary>
    public int GetMercenaryCount(KQ_StageType eType) =>
        ModeOf(eType).FindPlayerList(this).OrNull() is { } vList
            ? vList.GetMercenaryCount()
            : MercenaryIDs.Count(lID => lID != 0);

    private void OrderMercenary(KQ_IndexCtrl? vIndex, bool bSkill)
    {
        // Sent to 0, it would go to the whole room.
        if (MercenaryIDs.ElementAtOrDefault(vIndex.OrNull()?.a_iIndex ?? -1) is not (not 0 and var lMercenaryID))
            return;

        SetColliderDisable();
        Start(ColliderActive());
        Stage
            .OrNull()
            ?.SendCC_MERCENARY_SKILL_STATE(lMercenaryID, bSkill, bReply: true, NoNotice, bComeBackPlayer: false);
    }
}
