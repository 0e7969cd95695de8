namespace Orvane.Game;

// Mercenaries in a stage: the buttons that command the player's own mercenaries, the button that takes the player's
// hero back from the player who has hired them, and the mercenary points.
public partial class KQ_GamePanelCtrl
{
    /// <summary>Notice type that changes nothing in the player lists.</summary>
    private const byte NoNotice = 255;

    private static readonly Colour m_vPointColour = new(1, 0.92f, 0.016f, 1);

    /// <summary>
    /// Marks that show whether a mercenary uses skills or only basic attacks, by slot. They change when the mercenary's
    /// client has confirmed the command.
    /// </summary>
    public SceneObject?[]? m_vMercenaryAutoSkill,
        m_vMercenaryOnlyBasic;

    /// <summary>Touch areas of all buttons that command a mercenary.</summary>
    public TouchArea?[]? m_vMercenarySkillCollider;

    /// <summary>Seconds during which the buttons are disabled after a command.</summary>
    public float m_vColliderDisableTime = 0.3f;

    /// <summary>[0] button that takes the player's hero back from the player who has hired them.</summary>
    public SceneObject?[]? m_vMercenaryButtons;

    /// <summary>
    /// Shows the mercenary points. It has a tint tween, and a timer that calls
    /// <see cref="ResettMercenaryPointEffect"/>.
    /// </summary>
    public Label? m_vMercenaryPointLabel;

    public Label? a_vMercenaryPointLabel => m_vMercenaryPointLabel;

    /// <summary>
    /// Shows the button that takes the player's hero back, if another player has hired them. It replaces the buttons
    /// for automatic play. Returns whether it is shown.
    /// </summary>
    public bool ShowMercenaryButton()
    {
        bool bIsRegistered = KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None;
        bool bIsHired = bIsRegistered && KQ_ResMGR.a_inst.a_lMercenaryHost > 0;
        m_vMercenaryButtons.ShowOnly(bIsHired ? 0 : null);
        return bIsHired;
    }

    /// <summary>Lets a mercenary use skills.</summary>
    public void SetMercenarySkill(KQ_IndexCtrl? vIndex) => CommandMercenary(vIndex, bSkill: true);

    /// <summary>Lets a mercenary use only basic attacks.</summary>
    public void SetMercenaryBasic(KQ_IndexCtrl? vIndex) => CommandMercenary(vIndex, bSkill: false);

    public void SetColliderDisable() =>
        Array.ForEach(m_vMercenarySkillCollider ?? [], vArea => vArea.OrNull()?.Enabled = false);

    /// <summary>Enables the command buttons again after <see cref="m_vColliderDisableTime"/>.</summary>
    public IEnumerator ColliderActive()
    {
        float fWaited = 0;
        while (fWaited < m_vColliderDisableTime)
        {
            yield return null;
            fWaited += Time.Delta;
        }

        Array.ForEach(m_vMercenarySkillCollider ?? [], vArea => vArea.OrNull()?.Enabled = true);
    }

    public void SetMercenaryState(long lMercenaryID, bool bSkill, bool bComeBack) =>
        SetMercenarySkillButton(lMercenaryID, bSkill, bComeBack);

    /// <summary>
    /// Shows whether a mercenary uses skills. If the mercenary's player has taken the hero back, removes the buttons
    /// that command the mercenary.
    /// </summary>
    public void SetMercenarySkillButton(long lMercenaryID, bool bSkill, bool bComeBack)
    {
        // Party slots without a mercenary contain 0.
        if (lMercenaryID == 0)
            return;

        int iSlot = Array.LastIndexOf(MercenaryIDs, lMercenaryID);
        m_vMercenaryAutoSkill.At(iSlot).OrNull()?.SetActive(bSkill);
        m_vMercenaryOnlyBasic.At(iSlot).OrNull()?.SetActive(!bSkill);
        if (bComeBack && iSlot >= 0)
            RemoveMercenaryButtons(lMercenaryID, iSlot);
    }

    private void RemoveMercenaryButtons(long lMercenaryID, int iSlot)
    {
        m_vMercenarySkillRoot.At(iSlot).OrNull()?.SetActive(false);
        DeleteMercenaryIndex(iSlot);

        // The unit would show the command buttons again together with its old gauge. The new gauge has no such buttons,
        // because the slot has no mercenary any more.
        var vChar = Stage.OrNull()?.FindCHAR(lMercenaryID).OrNull();
        if (vChar != null)
            AttachSlotGauge(vChar, iSlot);
    }

    /// <summary>Takes the player's hero back from the player who has hired them, for the rest of this stage.</summary>
    public void OnButtonMercenary()
    {
        var vHero = Account.GetCharacterDB();
        var vStage = Stage.OrNull();
        var vChar = MainChar.OrNull();
        if (vHero == null || vStage == null || vChar == null)
            return;

        // Tells the host, the player who has hired the hero, that the hire ends (bComeBackPlayer).
        vStage.SendCC_MERCENARY_SKILL_STATE(
            lTargetID: KQ_ResMGR.a_inst.a_lMercenaryHost,
            vChar.a_bUseMercenarySKILL,
            bReply: false,
            (byte)KQ_NotifyType.Update,
            bComeBackPlayer: true
        );
        EndHire(vStage, vChar);

        // The button for mercenaries had replaced those for automatic play.
        m_vAutoPlay.ShowOnly((int)vHero.a_eAutoType);

        // Tells the other players whether the hero still plays automatically.
        vChar.SendState();
    }

    /// <summary>From now on, the hero earns for its own player, and not as a mercenary.</summary>
    private static void EndHire(KQ_PlayUI vStage, KQ_CharacterCtrl vChar)
    {
        vChar.a_bMercenaryReward = false;
        vChar.ResetMercenaryHOST(vUNIT: null);
        vStage.CancelMercenary();
        KQ_ResMGR.a_inst.a_lMercenaryHost = 0;
    }

    public void DeleteMercenaryIndex(int iIndex)
    {
        if (iIndex >= 0 && iIndex < MercenaryIDs.Length)
            MercenaryIDs[iIndex] = 0;
    }

    /// <summary>Shows the player's mercenary points, and highlights them if there are any.</summary>
    /// <param name="iPoint">The points. 0 changes nothing, and a negative number shows 0.</param>
    public void ResetMercenaryPoint(string strKEY, int iPoint)
    {
        var vLabelObject = m_vMercenaryPointLabel.OrNull()?.Owner;
        if (iPoint == 0 || vLabelObject == null)
            return;

        bool bHasPoints = iPoint > 0;
        vLabelObject.SetActive(true);
        ResetFormatKEY(m_vMercenaryPointLabel, strKEY, bHasPoints ? iPoint : 0);
        if (bHasPoints)
            Highlight(vLabelObject);
    }

    /// <summary>Highlights an object until its timer ends. Does nothing if it is already highlighted.</summary>
    private static void Highlight(SceneObject vObject)
    {
        if (vObject.Get<TintTween>().OrNull() is not { Enabled: false } vTween)
            return;

        vTween.PlayForward();
        vObject.Get<KQ_TimerCtrl>().OrNull()?.Enabled = true;
        vObject.Get<SoundSource>().OrNull()?.Play();
    }

    /// <summary>Ends the highlight of the mercenary points. Called by their timer.</summary>
    public void ResettMercenaryPointEffect()
    {
        var vLabel = m_vMercenaryPointLabel.OrNull();
        if (vLabel == null)
            return;

        var vTween = vLabel.Owner.Get<TintTween>().OrNull();
        vTween?.Enabled = false;
        vTween?.ResetToStart();
        vLabel.Owner.Get<KQ_TimerCtrl>().OrNull()?.Enabled = false;
        vLabel.Colour = m_vPointColour;
    }

    /// <summary>
    /// Returns the number of mercenaries that the player has hired, from the player list of the mode, or from the party
    /// slots if the mode has no list.
    /// </summary>
    public int GetMercenaryCount(KQ_StageType eType)
    {
        var vPlayerList = ModeOf(eType).FindPlayerList(this).OrNull();
        return vPlayerList != null ? vPlayerList.GetMercenaryCount() : MercenaryIDs.Count(lID => lID != 0);
    }

    /// <summary>Tells a mercenary whether to use skills.</summary>
    /// <param name="vIndex">Has the party slot of the mercenary.</param>
    private void CommandMercenary(KQ_IndexCtrl? vIndex, bool bSkill)
    {
        int iSlot = vIndex.OrNull()?.a_iIndex ?? -1;
        long lMercenaryID = MercenaryIDs.ElementAtOrDefault(iSlot);

        // A message to unit 0 would reach everybody in the room.
        if (lMercenaryID == 0)
            return;

        // Disable the buttons for a moment, so that the player cannot send many commands at once.
        SetColliderDisable();
        Start(ColliderActive());
        Stage
            .OrNull()
            ?.SendCC_MERCENARY_SKILL_STATE(lMercenaryID, bSkill, bReply: true, NoNotice, bComeBackPlayer: false);
    }
}
