namespace Orvane.Game;

// Explains a buff: one that the hero has, with the time that is left, or one of the two ancient buffs that the hero
// lacks.
public partial class KQ_RewardPopupCtrl
{
    private const int AncientSoul = (int)KQ_BuffID.AncientSoul;
    private const int GreyMaterial = 2;

    [TextKey]
    private const string ClockKey = "text_key_ui_playtime2_value";

    [TextKey]
    private const string RemainingKey = "text_key_remain_time";

    [TextKey]
    private const string DaysKey = "text_key_days";

    [TextKey]
    private const string SoulActiveKey = "text_key_ancient_soul_info_explain";

    [TextKey]
    private const string SoulRestingKey = "text_key_ancient_soul_none_pplying";

    [TextKey]
    private const string ForceNameKey = "text_key_ui_ancient_force_descendants";

    [TextKey]
    private const string ForceAppliedKey = "text_key_ui_ancient_force_buff_apply";

    [TextKey]
    private const string ForceMissingKey = "text_key_ui_ancient_force_buff_none_apply";

    private KQ_CharacterDB? m_vCharDB;
    private int m_iBuffID;
    private KQ_NoBuff m_eNoBuff = KQ_NoBuff.Count;

    // PERF: both texts are updated in every frame, but created only if one of these values has changed.
    private TimeSpan? m_vShownTime;
    private (float Progress, float Ratio, TimeSpan? Cooldown)? m_vShownSoul;

    /// <summary>True if the popup explains a buff that the hero has.</summary>
    public bool IsBuff => m_iBuffID != 0;

    public KQ_CharacterDB? a_vCharDB => m_vCharDB ??= Account.GetCharacterDB();

    /// <summary>The ancient set of the hero, or null if they have none.</summary>
    private KQ_ItemGroupData? AncientSet =>
        a_vCharDB?.a_vAncientForce is { } vForce ? KQ_ItemGroupData.GetItemGroupData(vForce.a_iSetGroupID) : null;

    /// <summary>
    /// Explains a buff that the hero has, and in which stages it works. If there is no such buff, the popup closes.
    /// </summary>
    public void InitBuff(int iBuffID)
    {
        if (BuffRow(iBuffID) is not { } vRow)
        {
            CurrentScreen?.DestroyUI(Owner);
            return;
        }

        m_iBuffID = iBuffID;
        if (iBuffID != AncientSoul)
        {
            ResetFormatKEY(GetLabel(Label.name), vRow.a_strNameKEY);
            GetLabel(Label.explain).OrNull()?.Text = vRow.GetAllOptionText();
        }
        else if (AncientSet is { } vSet)
        {
            // The soul has its name and its effect from the hero's ancient set, and not from its row.
            ShowSoulName(vSet);
            SetAncientSoulExplan();
        }

        SetBuffIcon(iBuffID);
        SetApplyStage(iBuffID);
    }

    /// <summary>Explains an ancient buff that the hero does not have now.</summary>
    public void InitNoBuff(KQ_NoBuff eType)
    {
        m_eNoBuff = eType;
        if (eType == KQ_NoBuff.AncientSoul)
            InitAncientSoul();
        else if (eType == KQ_NoBuff.AncientForce)
            InitAncientForce();
    }

    /// <summary>Explains the ancient soul. Its icon is grey until the hero has liberated it.</summary>
    public void InitAncientSoul()
    {
        if (AncientSet is not { } vSet)
            return;

        ShowSoulName(vSet);
        var vImage = SetNoBuffIcon(KQ_BuffType.AncientSoul, KQ_InfluenceType.None, KQ_ElementType.None, bApply: false);
        var bIsLiberated = a_vCharDB?.a_vAncientForce?.a_bLiberate == true;
        SetGrey(vImage?.m_SPRITE, !bIsLiberated);
        SetAncientSoulExplan();
    }

    /// <summary>
    /// Explains the ancient force: a bonus for heroes who have equipped all items of their ancient set. Without them,
    /// the icon is grey.
    /// </summary>
    public void InitAncientForce()
    {
        if (a_vCharDB is not { } vCharacter || AncientSet is not { } vSet)
            return;

        // "No buff" means that this bonus is not in the hero's list of buffs, even if they have it.
        var hasWholeSet = vCharacter.HasWholeAncientSet;
        var vImage = SetNoBuffIcon(KQ_BuffType.AncientForce, vSet.a_eCategoryID, vSet.a_eElement, hasWholeSet);
        if (vImage == null || !vImage.m_SPRITE.Exists())
            return;

        SetGrey(vImage.m_SPRITE, !hasWholeSet);
        var strSet = Localization.Get(vSet.a_strNameSetKey);
        ResetFormatKEY(GetLabel(Label.name), ForceNameKey, strSet);
        if (hasWholeSet)
            ResetFormatKEY(GetLabel(Label.explain), ForceAppliedKey, strSet, (int)KQ_FormulaData.AncientSetPercent);
        else
            ResetFormatKEY(GetLabel(Label.explain), ForceMissingKey, strSet, strSet); // The text names the set twice.
    }

    public KQ_ImageData? SetBuffIcon(int iBuffID) =>
        BuffRow(iBuffID) is { } vRow ? CreateIcon().OrNull()?.SetImage(vRow.a_eImageType) : null;

    /// <summary>Shows the icon of an ancient buff that the hero does not have now.</summary>
    public KQ_ImageData? SetNoBuffIcon(
        KQ_BuffType eBuff,
        KQ_InfluenceType eInfluence,
        KQ_ElementType eElement,
        bool bApply
    ) => CreateIcon().OrNull()?.SetBuffImage(eBuff, eInfluence, eElement, bApply);

    /// <summary>Shows in which stages the buff works.</summary>
    public void SetApplyStage(int iBuffID)
    {
        if (BuffRow(iBuffID) is { } vRow)
            Reveal(Label.stage).OrNull()?.Text = vRow.GetApplyStageText();
    }

    /// <summary>Updates the time that is left. When the buff has ended, the last time stays.</summary>
    public void UpdateBuff()
    {
        if (!KQ_StageConsumables.Includes(m_iBuffID) && a_vCharDB?.a_vBuffCMD.GetBuff(m_iBuffID) is { } vBuff)
            ShowBuffTime(vBuff.a_fDuration);
    }

    public void UpdateNoBuff()
    {
        if (m_eNoBuff == KQ_NoBuff.AncientSoul)
            SetAncientSoulExplan();
    }

    /// <summary>Shows the time that is left: as days, or as hours, minutes and seconds on the last day.</summary>
    public void ShowBuffTime(float fDuration)
    {
        var vLeft = WholeSeconds(fDuration);
        if (vLeft == m_vShownTime)
            return;

        m_vShownTime = vLeft;
        m_vTimeIcon.OrNull()?.SetActive(true);
        var strTime =
            vLeft.Days < 1
                ? ClockText(vLeft)
                : Localization.Format(RemainingKey, Localization.Format(DaysKey, vLeft.Days));
        GetLabel(Label.timeleft).OrNull()?.Text = strTime;
    }

    /// <summary>
    /// Explains the ancient soul, a buff that brings more experience and gold: how strong it is, and how much of its
    /// set the player has completed. If the hero cannot use it yet, shows the time until then.
    /// </summary>
    public void SetAncientSoulExplan()
    {
        if (a_vCharDB is not { a_vAncientForce: { } vForce } vCharacter)
            return;

        var fSetProgress = MathF.Round(vCharacter.GetAncientApplyingProgress(iExtraItems: 0, lExtraTribute: 0), 2);
        var fStrength = MathF.Round(vCharacter.GetAncientSoulBuffRatio(), 2);

        // IsBuff means that the hero has the soul now, so there is nothing to wait for.
        var vCooldown = IsBuff ? null : CooldownOfSoul(vCharacter, vForce);

        // PERF: this runs in every frame, so the text is only created if a value has changed.
        if (m_vShownSoul == (fSetProgress, fStrength, vCooldown))
            return;

        m_vShownSoul = (fSetProgress, fStrength, vCooldown);
        GetLabel(Label.explain)
            .OrNull()
            ?.Text = vCooldown is { } vTimeLeft
                ? Localization.Format(SoulRestingKey, ClockText(vTimeLeft), fStrength)
                : Localization.Format(SoulActiveKey, fSetProgress, fStrength);
    }

    /// <summary>
    /// Returns the time until the hero can call the ancient soul. Null if there is nothing to wait for: when the skill
    /// of the set is unlocked, the soul can no longer be called.
    /// </summary>
    private static TimeSpan? CooldownOfSoul(KQ_CharacterDB vCharacter, KQ_AncientForce vForce)
    {
        var bIsSkillUnlocked = vForce.a_bLiberate;
        if (bIsSkillUnlocked)
            return null;

        return WholeSeconds(vCharacter.a_vBuffCMD.GetBuffDB(AncientSoul)?.GetCool() ?? 0);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (IsBuff)
            UpdateBuff();
        else
            UpdateNoBuff();
    }

    private static KQ_BuffData? BuffRow(int iBuffID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);

    private static TimeSpan WholeSeconds(double dSeconds) => TimeSpan.FromSeconds((long)Math.Max(0, dSeconds));

    private static string ClockText(TimeSpan vSpan) =>
        Localization.Format(ClockKey, vSpan.Hours, vSpan.Minutes, vSpan.Seconds);

    private void ShowSoulName(KQ_ItemGroupData vSet) =>
        ResetFormatKEY(
            GetLabel(Label.name),
            BuffRow(AncientSoul)?.a_strNameKEY,
            new LocalizedText(vSet.a_strNameSetKey)
        );

    private void SetGrey(Sprite? vSprite, bool bGrey) =>
        vSprite.OrNull()?.Material = bGrey ? m_vGrayMaterials.At(GreyMaterial) : null;
}
