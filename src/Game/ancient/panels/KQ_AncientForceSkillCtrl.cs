namespace Orvane.Game;

/// <summary>
/// Shows a set's skill or a passive: what it still needs, or once it is open, how it can be strengthened.
/// </summary>
public partial class KQ_AncientForceSkillCtrl : KQ_SkillComponentBase
{
    [AssetName(typeof(Drawing))]
    private const string PartsIcon = "menu_bag";

    [Needed]
    public SceneObject m_vActiveObj = null!,
        m_vPassiveObj = null!;

    [Needed]
    public AncientProgress m_vProgress = null!;

    /// <summary>The element's attack and defence, and the set's two stats.</summary>
    public AncientLine[] m_vChemistryBuffect = [];

    [Needed]
    public Label m_vBuffectEffect = null!;

    [Needed]
    public SceneObject m_vApplyingText = null!;

    [Needed]
    public Sprite m_vSkillIcon = null!;

    [Needed]
    public Label m_vAncientSkillName = null!,
        m_vSkillExplain = null!;

    /// <summary>The cooldown, or the level of a passive; and what the skill does to the others.</summary>
    public Label[] m_vSkillSubExplain = [];

    /// <summary>Before the liberation, the candidates.</summary>
    [Needed]
    public SceneObject m_vItemListObj = null!;

    /// <summary>What a liberation needs, and what a passive does.</summary>
    public SceneObject[] m_vSkillOpenCondition = [];

    /// <summary>The three tributes and the parts.</summary>
    public AncientLine[] m_vActiveConditions = [];

    /// <summary>The two stats that the skill will begin with.</summary>
    public AncientLine[] m_vLearnStats = [];

    [Needed]
    public Label m_vNoneItemText = null!;

    [Needed]
    public Button m_vItemRegisterButton = null!;

    /// <summary>After it: the two stats.</summary>
    [Needed]
    public SceneObject m_vSkillUpInfo = null!,
        m_vLiberated = null!;

    public AncientLine[] m_vStats = [];

    /// <summary>
    /// The level that is shown, what it and the next one give, and why it stops. It serves both views.
    /// </summary>
    [Needed]
    public SceneObject m_vSkillUpgradeInfo = null!;

    public Label[] m_vActiveColumnValueLabel = [];

    [Needed]
    public Label m_vSkillUpExplain = null!;

    [Needed]
    public PriceButton m_vSkillUpButton = null!;

    [Needed]
    public LocalizedLabel m_vSkillUpCaption = null!;

    [Needed]
    public SceneObject m_vLiberateGlow = null!,
        m_vUpgradeFlash = null!;

    /// <summary>Holds the buttons that lead to the map.</summary>
    [Needed]
    public SceneObject m_vSkillInfoButtons = null!;

    private int m_iAncicentGroupID;
    private byte m_btIndex;
    private bool m_bAncentItme;
    private KQ_InfluenceType m_eSaveActiveCategory = KQ_InfluenceType.Andarasa;
    private int m_iSaveActiveCurrentSelectGroup;

    public bool a_bActive => m_iAncicentGroupID is 0 or > (int)KQ_InfluenceType.Final;

    /// <summary>The screen has candidates to register.</summary>
    [NotContent]
    public bool a_bAncentItme
    {
        get => m_bAncentItme;
        set => m_bAncentItme = value;
    }

    /// <summary>Category and position of the set whose skill was shown last, to which the way back leads.</summary>
    public KQ_InfluenceType a_eSaveActiveCategory => m_eSaveActiveCategory;

    public int a_iSaveActiveCurrentSelectGroup => m_iSaveActiveCurrentSelectGroup;

    /// <summary>The place of the chosen stat among the skill's.</summary>
    public int a_iStat => m_btIndex;

    private static KQ_CharacterDB Character => Account.GetCharacterDB()!;

    private KQ_CharSkillBase? LearnedSkill =>
        Character.FindSKILL(AncientSets.GetSkillID(m_iAncicentGroupID))
            is KQ_CharSkillBase { a_IsLearning: true } vSkill
            ? vSkill
            : null;

    public static string GetSkillICONName(int iPanelID) => AncientSets.SkillRow(iPanelID)?.a_strIconSprite ?? "";

    public static string GetSkillIExplainKEY(int iPanelID) => AncientSets.SkillRow(iPanelID)?.a_strExplainKey ?? "";

    public static string GetSkillNameKey(int iPanelID) => AncientSets.SkillRow(iPanelID)?.a_strNameKey ?? "";

    public static float GetSkillIReuseTime(int iPanelID) =>
        KQ_CharSkillBase.ShortenAncient(AncientSets.SkillRow(iPanelID)?.a_fReuseTime ?? 0, Character);

    public void ResetActive(int iGroupID, int iStat)
    {
        if (KQ_ItemGroupData.GetItemGroupData(iGroupID) is not { } vSet)
            return;

        var vForce = Character.AncientOrEmpty(iGroupID);
        SetAncient(vSet);
        InitInfo(iGroupID, iStat);
        ResetSkillExplain();
        ResetFormatKEY(m_vSkillSubExplain[0], "text_key_ui_skill_cooldown", GetSkillIReuseTime(iGroupID));
        ResetFormatKEY(
            m_vSkillSubExplain[1],
            "text_key_ui_caution_ancient_active",
            KQ_FormulaData.GetAncientSkillGroupCoolTime()
        );
        AncientBuffectInfo(vForce);
        CheckButton(vSet);
        m_vItemListObj.SetActive(!vForce.a_bLiberate);
        m_vSkillOpenCondition.ShowOnly(vForce.a_bLiberate ? -1 : 0);
        m_vSkillUpInfo.SetActive(vForce.a_bLiberate);
        m_vLiberated.SetActive(vForce.a_bLiberate);
        if (vForce.a_bLiberate && LearnedSkill is { } vSkill)
        {
            ResetStats(vSkill, vSet.a_eCategoryID);
        }
        else
        {
            ResetActiveCondition(vForce, vSet);
            ActiveLearnInfo();
        }
    }

    /// <summary>
    /// Foretells what the ticked pieces would add. Before there are any, they are what the player comes for.
    /// </summary>
    public void ResetAncientName(int iReadyParts)
    {
        m_vProgress.Show(m_iAncicentGroupID, iReadyParts, 0);
        m_vItemRegisterButton.Restyle(iReadyParts > 0 ? "primary" : "barred");
    }

    public void ClickStatIconSelect(KQ_IndexCtrl vIndex) => ResetActive(m_iAncicentGroupID, vIndex.a_iIndex);

    public void AncientSkillUpgrade()
    {
        if (LearnedSkill is not { } vSkill || vSkill.GetSkillLevel(m_btIndex) >= Character.GetAncientLevelCap(vSkill))
            return;

        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        if (Account.a_lGold < vSkill.GetNeedGold(m_btIndex))
            vScreen?.MessageBox(KQ_MBType.OneButton, Localization.Get("text_key_ui_gold_shortage"), null, bTimer: true);
        else
            vScreen?.StartWithInputLocked(Account.DoAPI_SKILL_STATUP(vSkill, m_btIndex, KQ_AccountCtrl.PayGold, false));
    }

    public void OnAPI_SKILL_STATUP_COMPLETE()
    {
        if (a_bActive)
            ResetActive(m_iAncicentGroupID, m_btIndex);
        else
            ResetPassive(m_iAncicentGroupID);

        m_vUpgradeFlash.SetActive(false);
        m_vUpgradeFlash.SetActive(true);
    }

    /// <summary>Chooses the view, which leaves out what only the other has.</summary>
    private void InitInfo(int iPanelID, int iStat)
    {
        (m_iAncicentGroupID, m_btIndex) = (iPanelID, (byte)iStat);
        m_vActiveObj.SetActive(a_bActive);
        m_vPassiveObj.SetActive(!a_bActive);
        m_vSkillSubExplain[1].Owner.SetActive(a_bActive);
        m_vEmblem.Owner.SetActive(!a_bActive);
    }

    private void ResetSkillExplain()
    {
        m_vSkillIcon.SpriteName = GetSkillICONName(m_iAncicentGroupID);
        ResetFormatKEY(m_vAncientSkillName, GetSkillNameKey(m_iAncicentGroupID));
        ResetFormatKEY(m_vSkillExplain, GetSkillIExplainKEY(m_iAncicentGroupID));
    }

    private void SetAncient(KQ_ItemGroupData vSet) =>
        (m_eSaveActiveCategory, m_iSaveActiveCurrentSelectGroup) = (vSet.a_eCategoryID, (int)vSet.a_eElement);

    private void AncientBuffectInfo(KQ_AncientForce vForce)
    {
        var vSet = AncientSets.At(0, m_eSaveActiveCategory, m_iSaveActiveCurrentSelectGroup);
        string strElement = KQ_ResMGR.GetElementIconName(vSet.a_eElement);
        m_vChemistryBuffect[0]
            .Show(strElement, KQ_ResMGR.GetElementStatName(vSet.a_eElement, KQ_StatType.ElementAP), false);
        m_vChemistryBuffect[1]
            .Show(strElement, KQ_ResMGR.GetElementStatName(vSet.a_eElement, KQ_StatType.ElementDP), false);
        m_vChemistryBuffect[0].m_vName.Colour = m_vChemistryBuffect[1].m_vName.Colour = AncientSets.ColourOf(
            vSet.a_eElement
        );
        m_vChemistryBuffect[2]
            .Show(
                KQ_FormulaData.GetStatIcon(vSet.a_eSetStat1),
                KQ_FormulaData.GetStatTypename(vSet.a_eSetStat1),
                false
            );
        m_vChemistryBuffect[3]
            .Show(
                KQ_FormulaData.GetStatIcon(vSet.a_eSetStat2),
                KQ_FormulaData.GetStatTypename(vSet.a_eSetStat2),
                false
            );

        bool bWorn = vForce.a_bApplying && Character.AncientForceCheck(Character);
        float fBonus = KQ_FormulaData.GetChemiStatByAncientForce(0);
        m_vApplyingText.SetActive(bWorn);
        if (vForce.a_bApplying)
        {
            ResetFormatKEY(
                m_vBuffectEffect,
                bWorn ? "text_key_ui_ancient_force_buff_apply" : "text_key_ui_create_char_ancient_info",
                new LocalizedText(vSet.a_strNameSetKey),
                fBonus
            );
        }
        else
        {
            ResetFormatKEY(m_vBuffectEffect, "text_key_ui_not_ancient", fBonus);
        }

        ResetAncientName(0);
    }

    /// <param name="vSet">None for a passive, whose page has no way to the map.</param>
    private void CheckButton(KQ_ItemGroupData? vSet)
    {
        if (vSet == null)
            m_vSkillInfoButtons.SetActive(false);
        else
            CheckActiveButton(vSet);
    }

    /// <summary>Until a passive is open, the map has only the category of the applied set.</summary>
    private void CheckActiveButton(KQ_ItemGroupData vSet) =>
        m_vSkillInfoButtons.SetActive(
            Character.a_eAncientPassive != KQ_AncientPassiveFlag.none
                || KQ_AncientForceUI.GetCurrentAncientGroupData()?.a_eCategoryID == vSet.a_eCategoryID
        );

    private void ResetActiveCondition(KQ_AncientForce vForce, KQ_ItemGroupData vSet)
    {
        var vCosts = AncientSets.FindLiberationCosts(m_iAncicentGroupID)!;
        foreach (var (i, eType) in vCosts.a_eMaterialIDs.Index())
        {
            m_vActiveConditions[i]
                .Show(
                    KQ_ResourceData.GetIconKeyData(eType),
                    KQ_ResourceData.GetNameKeyData(eType),
                    vForce.GetMissingAmount(i) == 0
                );
            m_vActiveConditions[i].ShowCount(vForce.a_lResources[i], vCosts.a_lNeeds[i]);
        }

        CheckRegistItem(vForce);
        SetNoneItemTex(vSet, vForce.a_eRegPart == AncientSets.AllParts);
        OfferOpening(vForce.CanBeLiberated(), vForce.CanBeLiberated());
    }

    private void ActiveLearnInfo()
    {
        var vSkill = Character.FindSKILL(AncientSets.GetSkillID(m_iAncicentGroupID)) as KQ_CharSkillBase;
        int iCap = (int)KQ_FormulaData.GetAncientActiveLevelMAX(0);
        vSkill?.UpdateSTATs();
        foreach (var (i, vLine) in m_vLearnStats.Index())
        {
            vLine.Owner.SetActive(vSkill != null);
            if (vSkill?.StatAt(i) is not { } eStat)
                continue;

            vLine.Show(KQ_FormulaData.GetStatIcon(eStat), KQ_FormulaData.GetStatTypename(eStat), false);
            ResetFormatKEY(vLine.m_vValue, "text_key_ancient_first_level", (int)vSkill.GetSTAT(eStat), iCap);
        }
    }

    private void CheckRegistItem(KQ_AncientForce vForce)
    {
        m_vActiveConditions[^1].Show(PartsIcon, "text_key_btn_reg_item", vForce.a_eRegPart == AncientSets.AllParts);
        m_vActiveConditions[^1].ShowCount(BitOperations.PopCount((uint)vForce.a_eRegPart), (int)KQ_EquipPart.count);
    }

    private void SetNoneItemTex(KQ_ItemGroupData vSet, bool bComplete)
    {
        m_vItemRegisterButton.Usable = m_bAncentItme;
        m_vItemRegisterButton.Owner.SetActive(!bComplete);
        m_vNoneItemText.Owner.Parent!.SetActive(!m_bAncentItme);
        ResetFormatKEY(
            m_vNoneItemText,
            bComplete ? "text_key_ancient_item_complete" : "text_key_ui_ancient_none_item",
            new LocalizedText(vSet.a_strNameSetKey)
        );
    }

    /// <summary>
    /// Captions and prices the button: for the next level of a skill that is given, else for the opening.
    /// </summary>
    /// <param name="bReady">It would not be refused.</param>
    private void CheckSkillGold(KQ_CharSkillBase? vLearned, bool bUsable, bool bReady)
    {
        m_vSkillUpButton.m_vButton.Restyle(bReady ? "primary" : "barred");
        m_vSkillUpButton.m_vButton.Shortcut = Key.Enter;
        m_vSkillUpButton.m_vButton.Owner.Get<Tooltip>()!.Text =
            vLearned != null || bUsable ? ""
            : m_vSkillInfoButtons.Active ? "text_key_ancient_why_not_liberate"
            : "text_key_ancient_why_no_tributes";
        if (vLearned == null)
        {
            ResetLocalizeKEY(m_vSkillUpCaption, a_bActive ? "text_key_ui_learn" : "text_key_ui_skill_learn");
            ResetSkillOpenGold(AncientSets.FindLiberationCosts(m_iAncicentGroupID)?.a_lLiberateCost, bUsable);
            return;
        }

        ResetLocalizeKEY(
            m_vSkillUpCaption,
            a_bActive ? "text_key_ancient_skill_up_info_button_02" : "text_key_ui_skill_up"
        );
        bool bLast = vLearned.GetSkillLevel(m_btIndex) >= vLearned.GetMaximumLevel();
        ResetSkillOpenGold(bLast ? null : vLearned.GetNeedGold(m_btIndex), bUsable);
    }

    private void ResetSkillOpenGold(long? lPrice, bool bUsable)
    {
        m_vSkillUpButton.Show(lPrice, bUsable);
        if (lPrice is { } lGold)
            ResetWealthK(m_vSkillUpButton.m_vPrice, lGold);
    }

    private void OfferOpening(bool bUsable, bool bReady)
    {
        m_vSkillUpgradeInfo.SetActive(false);
        m_vLiberateGlow.SetActive(bReady);
        CheckSkillGold(null, bUsable, bReady);
    }

    private void ResetStats(KQ_CharSkillBase vSkill, KQ_InfluenceType eCategory)
    {
        int iCap = Character.GetAncientLevelCap(vSkill);
        foreach (var (i, vLine) in m_vStats.Index())
        {
            var (eStat, iLevel) = (vSkill.StatAt(i), vSkill.GetSkillLevel(i));
            vLine.Show(KQ_FormulaData.GetStatIcon(eStat), KQ_FormulaData.GetStatTypename(eStat), iLevel < iCap);
            vLine.Owner.Get<Button>()!.Chosen = i == m_btIndex;
            if (iLevel < vSkill.GetMaximumLevel())
                vLine.ShowCount(iLevel, iCap);
            else
                ResetFormatKEY(vLine.m_vValue, "text_key_ui_max_level");
        }

        // The passive that stands in the way is the category's, unless that is as high as it goes without the final
        // one.
        bool bFinal =
            iCap == (int)KQ_FormulaData.GetAncientActiveLevelMAX(1)
            && !Character.IsAncientPassive(KQ_InfluenceType.Final);
        OfferStrengthening(vSkill, bFinal ? KQ_InfluenceType.Final : eCategory, iLevel =>
            vSkill.ValueAtLevel(m_btIndex, iLevel)
        );
    }

    /// <param name="eNeeded">The passive that would lift the cap.</param>
    private void OfferStrengthening(KQ_CharSkillBase vSkill, KQ_InfluenceType eNeeded, Func<int, object> onValueAt)
    {
        var (eStat, iLevel) = (vSkill.StatAt(m_btIndex), vSkill.GetSkillLevel(m_btIndex));
        bool bLast = iLevel >= vSkill.GetMaximumLevel(),
            bCanRise = iLevel < Character.GetAncientLevelCap(vSkill);
        m_vSkillUpgradeInfo.SetActive(true);
        m_vLiberateGlow.SetActive(false);
        ResetFormatKEY(m_vActiveColumnValueLabel[0], GetCurrentStatTypePerformance(eStat), onValueAt(iLevel));
        ResetFormatKEY(
            m_vActiveColumnValueLabel[1],
            bLast ? "text_key_ui_max_level" : GetNextStatTypePerformance(eStat),
            onValueAt(iLevel + 1)
        );
        m_vSkillUpExplain.Owner.SetActive(!bCanRise);
        ResetFormatKEY(
            m_vSkillUpExplain,
            bLast ? "test_key_ancient_skill_max_level"
                : Character.IsAncientPassive(eNeeded) ? "text_key_ui_ancient_skill_upgrade02"
                : "text_key_ui_ancient_skill_upgrade01",
            new LocalizedText(GetSkillNameKey((int)eNeeded))
        );
        CheckSkillGold(vSkill, bCanRise, bReady: true);
    }
}
