namespace Orvane.Game;

/// <summary>
/// Panel for the active skill of an ancient set, or for a passive skill. It shows what the player still needs to unlock
/// the skill, and after that, how they can level it up.
/// </summary>
public partial class KQ_AncientForceSkillCtrl : KQ_SkillComponentBase
{
    /// <summary>Picture for the registered items.</summary>
    [AssetName(typeof(Drawing))]
    private const string PartsIcon = "menu_bag";

    private const int ActiveConditions = 0;
    private const int PassiveConditions = 1;

    /// <summary>Parent of all that only belongs to active skills.</summary>
    [Needed]
    public SceneObject m_vActiveObj = null!;

    /// <summary>Parent of all that only belongs to passive skills.</summary>
    [Needed]
    public SceneObject m_vPassiveObj = null!;

    /// <summary>Name of the set, and the progress with it.</summary>
    [Needed]
    public AncientProgress m_vProgress = null!;

    /// <summary>
    /// Stats that the set raises: [0] and [1] attack and defence of its element, [2] and [3] its own stats.
    /// </summary>
    public AncientLine[] m_vChemistryBuffect = [];

    /// <summary>Explains the bonus for equipping the whole set.</summary>
    [Needed]
    public Label m_vBuffectEffect = null!;

    /// <summary>Shown while the hero gets this bonus.</summary>
    [Needed]
    public SceneObject m_vApplyingText = null!;

    [Needed]
    public Sprite m_vSkillIcon = null!;

    [Needed]
    public Label m_vAncientSkillName = null!;

    [Needed]
    public Label m_vSkillExplain = null!;

    /// <summary>
    /// [0] the cooldown, or the level of a passive skill, [1] how long the player cannot use other skills after this
    /// one.
    /// </summary>
    public Label[] m_vSkillSubExplain = [];

    /// <summary>List of items that the player can register. Shown until the skill is unlocked.</summary>
    [Needed]
    public SceneObject m_vItemListObj = null!;

    /// <summary>[0] conditions to unlock an active skill, [1] conditions to unlock a passive skill.</summary>
    public SceneObject[] m_vSkillOpenCondition = [];

    /// <summary>Conditions for an active skill: [0] to [2] the tributes, [3] the registered items.</summary>
    public AncientLine[] m_vActiveConditions = [];

    /// <summary>The two stats with which the skill will begin.</summary>
    public AncientLine[] m_vLearnStats = [];

    /// <summary>Tells why there are no items to register.</summary>
    [Needed]
    public Label m_vNoneItemText = null!;

    [Needed]
    public Button m_vItemRegisterButton = null!;

    /// <summary>Parent of <see cref="m_vStats"/>. Shown when the skill is unlocked.</summary>
    [Needed]
    public SceneObject m_vSkillUpInfo = null!;

    /// <summary>Tells that the skill is unlocked, and what the hero must equip to use it.</summary>
    [Needed]
    public SceneObject m_vLiberated = null!;

    /// <summary>The two stats of the skill. The player selects one of them to level it up.</summary>
    public AncientLine[] m_vStats = [];

    /// <summary>Parent of the three widgets below. Used for active and passive skills.</summary>
    [Needed]
    public SceneObject m_vSkillUpgradeInfo = null!;

    /// <summary>[0] what the selected stat gives now, [1] what it gives at the next level.</summary>
    public Label[] m_vActiveColumnValueLabel = [];

    /// <summary>Tells why the player cannot level up the stat.</summary>
    [Needed]
    public Label m_vSkillUpExplain = null!;

    /// <summary>Button that unlocks the skill or levels it up.</summary>
    [Needed]
    public PriceButton m_vSkillUpButton = null!;

    [Needed]
    public LocalizedLabel m_vSkillUpCaption = null!;

    /// <summary>Effect at the button while the player can unlock the skill.</summary>
    [Needed]
    public SceneObject m_vLiberateGlow = null!;

    /// <summary>Effect that plays when the skill was levelled up.</summary>
    [Needed]
    public SceneObject m_vUpgradeFlash = null!;

    /// <summary>Parent of the buttons that open the map of all sets.</summary>
    [Needed]
    public SceneObject m_vSkillInfoButtons = null!;

    // The id of the set, or a KQ_InfluenceType for a passive skill.
    private int m_iAncicentGroupID;

    // Index of the selected stat.
    private byte m_btIndex;

    private bool m_bAncentItme;
    private KQ_InfluenceType m_eSaveActiveCategory = KQ_InfluenceType.Andarasa;
    private int m_iSaveActiveCurrentSelectGroup;

    /// <summary>True for the active skill of a set, false for a passive skill.</summary>
    public bool a_bActive => m_iAncicentGroupID is 0 or > (int)KQ_InfluenceType.Final;

    /// <summary>True if the player has items to register. The screen sets this before it shows a set.</summary>
    [NotContent]
    public bool a_bAncentItme
    {
        get => m_bAncentItme;
        set => m_bAncentItme = value;
    }

    /// <summary>Lineage of the set that was shown last. The player comes back to it from the map.</summary>
    public KQ_InfluenceType a_eSaveActiveCategory => m_eSaveActiveCategory;

    /// <summary>Element of the set that was shown last.</summary>
    public int a_iSaveActiveCurrentSelectGroup => m_iSaveActiveCurrentSelectGroup;

    private static KQ_CharacterDB Hero => Account.GetCharacterDB()!;

    /// <summary>The shown skill, or null until the hero has learned it.</summary>
    private KQ_CharSkillBase? LearnedSkill
    {
        get
        {
            var vSkill = Hero.FindSKILL(AncientSets.GetSkillID(m_iAncicentGroupID)) as KQ_CharSkillBase;
            return vSkill is { a_IsLearning: true } ? vSkill : null;
        }
    }

    // The parameter of the following methods is the id of a set, or a KQ_InfluenceType for a passive skill.
    public static string GetSkillICONName(int iPanelID) => AncientSets.FindSkillRow(iPanelID)?.a_strIconSprite ?? "";

    public static string GetSkillIExplainKEY(int iPanelID) => AncientSets.FindSkillRow(iPanelID)?.a_strExplainKey ?? "";

    public static string GetSkillNameKey(int iPanelID) => AncientSets.FindSkillRow(iPanelID)?.a_strNameKey ?? "";

    /// <summary>Returns the cooldown of the skill in seconds. A passive skill can make it shorter.</summary>
    public static float GetSkillIReuseTime(int iPanelID) =>
        KQ_CharSkillBase.ShortenAncient(AncientSets.FindSkillRow(iPanelID)?.a_fReuseTime ?? 0, Hero);

    /// <summary>
    /// Shows the active skill of an ancient set: first what the player needs to unlock it, and later the stats that
    /// they can level up.
    /// </summary>
    /// <param name="iGroupID">The id of the set.</param>
    /// <param name="iStat">Index of the stat to select.</param>
    public void ResetActive(int iGroupID, int iStat)
    {
        if (KQ_ItemGroupData.GetItemGroupData(iGroupID) is not { } vSet)
            return;

        SetAncient(vSet);

        // Stores the set and the stat that the methods below show.
        InitInfo(iGroupID, iStat);

        var vProgress = Hero.GetAncientProgress(iGroupID);
        ShowSetAndSkill(vSet, vProgress);
        ShowPartsOfActive(vProgress.a_bLiberate);
        if (vProgress.a_bLiberate && LearnedSkill is { } vSkill)
            ResetStats(vSkill, vSet.a_eCategoryID);
        else
            ResetActiveCondition(vProgress, vSet);
    }

    /// <summary>Shows what a set and its skill give, and the buttons that lead to the map of all sets.</summary>
    private void ShowSetAndSkill(KQ_ItemGroupData vSet, KQ_AncientForce vProgress)
    {
        ResetSkillExplain();
        ShowCooldowns(vSet.a_iID);
        AncientBuffectInfo(vSet, vProgress);
        CheckButton(vSet);
    }

    /// <summary>Shows the stats of an unlocked skill, or the conditions for unlocking it.</summary>
    private void ShowPartsOfActive(bool isUnlocked)
    {
        m_vSkillUpInfo.SetActive(isUnlocked);
        m_vLiberated.SetActive(isUnlocked);
        m_vItemListObj.SetActive(!isUnlocked);
        if (isUnlocked)
            m_vSkillOpenCondition.HideAll();
        else
            m_vSkillOpenCondition.ShowOnly(ActiveConditions);
    }

    /// <summary>
    /// Shows the cooldown of a set's skill, and for how long the player cannot use other skills after it.
    /// </summary>
    private void ShowCooldowns(int iGroupID)
    {
        ResetFormatKEY(m_vSkillSubExplain[0], "text_key_ui_skill_cooldown", GetSkillIReuseTime(iGroupID));
        ResetFormatKEY(
            m_vSkillSubExplain[1],
            "text_key_ui_caution_ancient_active",
            KQ_FormulaData.GetAncientSkillGroupCoolTime()
        );
    }

    /// <summary>Shows how the progress with the set would change by registering items.</summary>
    /// <param name="iReadyParts">Number of items that the player has selected.</param>
    public void ResetAncientName(int iReadyParts)
    {
        m_vProgress.Show(m_iAncicentGroupID, iReadyParts, lMoreTribute: 0);
        m_vItemRegisterButton.Restyle(iReadyParts > 0 ? "primary" : "barred");
    }

    /// <summary>Called when the player selects one of the two stats.</summary>
    public void ClickStatIconSelect(KQ_IndexCtrl vIndex) => ResetActive(m_iAncicentGroupID, vIndex.a_iIndex);

    /// <summary>Levels up the selected stat, if it has not reached its highest level.</summary>
    public void AncientSkillUpgrade()
    {
        if (LearnedSkill is not { } vSkill || vSkill.GetSkillLevel(m_btIndex) >= Hero.GetAncientLevelCap(vSkill))
            return;

        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        if (Account.a_lGold < vSkill.GetNeedGold(m_btIndex))
        {
            vScreen?.ShowBriefMessage(Localization.Get("text_key_ui_gold_shortage"));
            return;
        }

        var vCall = Account.DoAPI_SKILL_STATUP(vSkill, m_btIndex, KQ_AccountCtrl.PayGold, bTutorial: false);
        vScreen?.StartWithInputLocked(vCall);
    }

    /// <summary>Called when the service has levelled up the skill.</summary>
    public void OnAPI_SKILL_STATUP_COMPLETE()
    {
        if (a_bActive)
            ResetActive(m_iAncicentGroupID, m_btIndex);
        else
            ResetPassive(m_iAncicentGroupID);

        // The effect plays whenever its object appears.
        m_vUpgradeFlash.SetActive(false);
        m_vUpgradeFlash.SetActive(true);
    }

    /// <summary>Shows the parts of the panel that belong to an active or to a passive skill.</summary>
    private void InitInfo(int iPanelID, int iStat)
    {
        m_iAncicentGroupID = iPanelID;
        m_btIndex = (byte)iStat;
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

    /// <summary>Remembers the shown set. The player comes back to it from the map.</summary>
    private void SetAncient(KQ_ItemGroupData vSet)
    {
        m_eSaveActiveCategory = vSet.a_eCategoryID;
        m_iSaveActiveCurrentSelectGroup = (int)vSet.a_eElement;
    }

    /// <summary>
    /// Shows which stats the set raises, the bonus for the complete set, and how much of the set the player has
    /// collected.
    /// </summary>
    private void AncientBuffectInfo(KQ_ItemGroupData vSet, KQ_AncientForce vProgress)
    {
        var vLines = m_vChemistryBuffect;
        ShowElementStat(vLines[0], vSet.a_eElement, KQ_StatType.ElementAP);
        ShowElementStat(vLines[1], vSet.a_eElement, KQ_StatType.ElementDP);
        ShowStat(vLines[2], vSet.a_eSetStat1);
        ShowStat(vLines[3], vSet.a_eSetStat2);
        ShowSetBonus(new LocalizedText(vSet.a_strNameSetKey), isSelected: vProgress.a_bApplying);

        // Show the name and the progress. The player has not selected any items to register yet.
        ResetAncientName(iReadyParts: 0);
    }

    /// <summary>Explains the bonus that the hero gets for equipping all parts of the selected set.</summary>
    /// <param name="isSelected">True if the player has selected the shown set for the hero.</param>
    private void ShowSetBonus(LocalizedText vSetName, bool isSelected)
    {
        var hasBonus = isSelected && Hero.HasWholeAncientSet;
        var fBonusPercent = KQ_FormulaData.GetChemiStatByAncientForce(iIndex: 0);
        m_vApplyingText.SetActive(hasBonus);
        if (!isSelected)
            ResetFormatKEY(m_vBuffectEffect, "text_key_ui_not_ancient", fBonusPercent);
        else if (!hasBonus)
            ResetFormatKEY(m_vBuffectEffect, "text_key_ui_create_char_ancient_info", vSetName, fBonusPercent);
        else
            ResetFormatKEY(m_vBuffectEffect, "text_key_ui_ancient_force_buff_apply", vSetName, fBonusPercent);
    }

    private static void ShowElementStat(AncientLine vLine, KQ_ElementType eElement, KQ_StatType eStat)
    {
        var strNameKEY = KQ_ResMGR.GetElementStatName(eElement, eStat);
        vLine.Show(KQ_ResMGR.GetElementIconName(eElement), strNameKEY, bMarked: false);
        vLine.m_vName.Colour = AncientSets.ColourOf(eElement);
    }

    private static void ShowStat(AncientLine vLine, KQ_StatType eStat, bool bMarked = false) =>
        vLine.Show(KQ_FormulaData.GetStatIcon(eStat), KQ_FormulaData.GetStatTypename(eStat), bMarked);

    /// <summary>Shows or hides the buttons that open the map.</summary>
    /// <param name="vSet">The shown set, or null for a passive skill, which is shown on the map itself.</param>
    private void CheckButton(KQ_ItemGroupData? vSet)
    {
        if (vSet == null)
            m_vSkillInfoButtons.SetActive(false);
        else
            CheckActiveButton(vSet);
    }

    private void CheckActiveButton(KQ_ItemGroupData vSet)
    {
        // Until the player has unlocked a passive skill, the map only has the lineage of the selected set.
        var isMapComplete = Hero.a_eAncientPassive != KQ_AncientPassiveFlag.none;
        var isSelectedLineage = KQ_AncientForceUI.GetCurrentAncientGroupData()?.a_eCategoryID == vSet.a_eCategoryID;
        m_vSkillInfoButtons.SetActive(isMapComplete || isSelectedLineage);
    }

    /// <summary>
    /// Shows what the player needs to unlock the skill of a set (to offer tributes, and to register all items), and
    /// what the skill will give then.
    /// </summary>
    private void ResetActiveCondition(KQ_AncientForce vProgress, KQ_ItemGroupData vSet)
    {
        ShowNeededTributes(vProgress);
        CheckRegistItem(vProgress);
        SetNoneItemTex(vSet, bComplete: vProgress.a_eRegPart == AncientSets.AllParts);
        ShowUnlockButton(isReady: vProgress.CanBeLiberated());
        ActiveLearnInfo();
    }

    /// <summary>Shows how many tributes, which are resources, the player has offered and still has to offer.</summary>
    private void ShowNeededTributes(KQ_AncientForce vProgress)
    {
        var vCosts = AncientSets.FindLiberationCosts(m_iAncicentGroupID)!;
        for (var i = 0; i < vCosts.a_eMaterialIDs.Length; i++)
        {
            var eTribute = vCosts.a_eMaterialIDs[i];
            var isMet = vProgress.GetMissingAmount(i) == 0;
            var strNameKEY = KQ_ResourceData.GetNameKeyData(eTribute);
            m_vActiveConditions[i].Show(KQ_ResourceData.GetIconKeyData(eTribute), strNameKEY, isMet);
            m_vActiveConditions[i].ShowCount(vProgress.a_lResources[i], vCosts.a_lNeeds[i]);
        }
    }

    /// <summary>Shows the stats that the skill will have when the player has unlocked it.</summary>
    private void ActiveLearnInfo()
    {
        // The hero has the skills of all sets from the start, but cannot use them before they are unlocked.
        var vSkill = Hero.FindSKILL(AncientSets.GetSkillID(m_iAncicentGroupID)) as KQ_CharSkillBase;
        foreach (var vLine in m_vLearnStats)
            vLine.Owner.SetActive(vSkill != null);

        if (vSkill == null)
            return;

        vSkill.UpdateSTATs();
        var iFirstLevelCap = AncientSets.ActiveLevelCapWithoutPassive;
        for (var i = 0; i < m_vLearnStats.Length; i++)
        {
            var eStat = vSkill.StatAt(i);
            ShowStat(m_vLearnStats[i], eStat);
            var iValue = (int)vSkill.GetSTAT(eStat);
            ResetFormatKEY(m_vLearnStats[i].m_vValue, "text_key_ancient_first_level", iValue, iFirstLevelCap);
        }
    }

    /// <summary>Shows how many of the ten parts are registered.</summary>
    private void CheckRegistItem(KQ_AncientForce vProgress)
    {
        var isComplete = vProgress.a_eRegPart == AncientSets.AllParts;
        var iRegisteredCount = BitOperations.PopCount((uint)vProgress.a_eRegPart);
        m_vActiveConditions[^1].Show(PartsIcon, "text_key_btn_reg_item", isComplete);
        m_vActiveConditions[^1].ShowCount(iRegisteredCount, (int)KQ_EquipPart.count);
    }

    /// <summary>Shows the button that registers items, or tells why there are none to register.</summary>
    /// <param name="bComplete">True if all parts are registered.</param>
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

    /// <summary>Shows the button that levels up a learned skill, with the price.</summary>
    private void CheckSkillGold(KQ_CharSkillBase vLearned)
    {
        StyleButton("primary");
        var strCaptionKEY = a_bActive ? "text_key_ancient_skill_up_info_button_02" : "text_key_ui_skill_up";
        ResetLocalizeKEY(m_vSkillUpCaption, strCaptionKEY);
        ResetSkillOpenGold(vLearned.GetNeedGold(m_btIndex));
    }

    private void StyleButton(string strStyle)
    {
        m_vSkillUpButton.m_vButton.Restyle(strStyle);

        // Restyling removes the shortcut key.
        m_vSkillUpButton.m_vButton.Shortcut = Key.Enter;
    }

    private void ResetSkillOpenGold(long lPrice)
    {
        m_vSkillUpButton.Show(lPrice);
        ResetWealthK(m_vSkillUpButton.m_vPrice, lPrice);
    }

    /// <summary>
    /// Shows the button that unlocks the skill, with the price. Until all conditions are met, an active skill has no
    /// button. That of a passive skill tells which condition is not met.
    /// </summary>
    private void ShowUnlockButton(bool isReady)
    {
        m_vSkillUpgradeInfo.SetActive(false);
        m_vLiberateGlow.SetActive(isReady);
        m_vSkillUpButton.Owner.SetActive(isReady || !a_bActive);
        StyleButton(isReady ? "primary" : "barred");
        ResetLocalizeKEY(m_vSkillUpCaption, a_bActive ? "text_key_ui_learn" : "text_key_ui_skill_learn");
        ResetSkillOpenGold(AncientSets.FindLiberationCosts(m_iAncicentGroupID)!.a_lLiberateCost);
    }

    /// <summary>Shows the stats of an unlocked skill, and what the next level of the selected stat gives.</summary>
    /// <param name="eLineage">The group to which the skill's set belongs.</param>
    private void ResetStats(KQ_CharSkillBase vSkill, KQ_InfluenceType eLineage)
    {
        var iCap = Hero.GetAncientLevelCap(vSkill);
        for (var i = 0; i < m_vStats.Length; i++)
            ShowLevelOfStat(vSkill, i, iCap);

        var eNeeded = GetPassiveThatRaisesCap(iCap, eLineage);
        ShowNextLevel(vSkill, eNeeded, iLevel => vSkill.GetValueAtLevel(m_btIndex, iLevel));
    }

    /// <summary>
    /// Returns the passive skill that the player needs to raise the highest level of the stats. First that is the one
    /// of the set's lineage. When it can raise the level no further, the player needs the final one.
    /// </summary>
    private static KQ_InfluenceType GetPassiveThatRaisesCap(int iCap, KQ_InfluenceType eLineage)
    {
        var isFinalUnlocked = Hero.IsAncientPassive(KQ_InfluenceType.Final);
        var isFinalNeeded = iCap == AncientSets.ActiveLevelCapWithoutFinal && !isFinalUnlocked;
        return isFinalNeeded ? KQ_InfluenceType.Final : eLineage;
    }

    /// <summary>Shows a stat and its level. A mark tells that the player can level it up.</summary>
    /// <param name="iCap">The highest level that the stat can have now.</param>
    private void ShowLevelOfStat(KQ_CharSkillBase vSkill, int iStat, int iCap)
    {
        var vLine = m_vStats[iStat];
        var iLevel = vSkill.GetSkillLevel(iStat);
        ShowStat(vLine, vSkill.StatAt(iStat), bMarked: iLevel < iCap);
        vLine.Owner.Get<Button>()!.Chosen = iStat == m_btIndex;
        if (iLevel < vSkill.GetMaximumLevel())
            vLine.ShowCount(iLevel, iCap);
        else
            ResetFormatKEY(vLine.m_vValue, "text_key_ui_max_level");
    }

    /// <summary>
    /// Shows what the selected stat gives now and at the next level. If the player cannot level it up, also tells why.
    /// </summary>
    /// <param name="eNeeded">The passive skill that would raise the highest level.</param>
    /// <param name="vGetValueAt">Returns what the stat gives at a level.</param>
    private void ShowNextLevel(KQ_CharSkillBase vSkill, KQ_InfluenceType eNeeded, Func<int, object> vGetValueAt)
    {
        var bCanLevelUp = vSkill.GetSkillLevel(m_btIndex) < Hero.GetAncientLevelCap(vSkill);
        m_vSkillUpgradeInfo.SetActive(true);
        m_vLiberateGlow.SetActive(false);
        ShowValues(vSkill, vGetValueAt);

        m_vSkillUpButton.Owner.SetActive(bCanLevelUp);
        m_vSkillUpExplain.Owner.SetActive(!bCanLevelUp);
        if (bCanLevelUp)
        {
            CheckSkillGold(vSkill);
            return;
        }

        // The first key is really spelt so in the text table.
        var strReasonKEY = HasLastLevel(vSkill) ? "test_key_ancient_skill_max_level" : GetReasonForLevelCap(eNeeded);
        ResetFormatKEY(m_vSkillUpExplain, strReasonKEY, new LocalizedText(GetPassiveNameKey(eNeeded)));
    }

    /// <summary>Shows what the selected stat gives now, and at the next level if there is one.</summary>
    private void ShowValues(KQ_CharSkillBase vSkill, Func<int, object> vGetValueAt)
    {
        var eStat = vSkill.StatAt(m_btIndex);
        var iLevel = vSkill.GetSkillLevel(m_btIndex);
        ResetFormatKEY(m_vActiveColumnValueLabel[0], GetCurrentStatTypePerformance(eStat), vGetValueAt(iLevel));

        // The text for the last level contains no value.
        var strNextKEY = HasLastLevel(vSkill) ? "text_key_ui_max_level" : GetNextStatTypePerformance(eStat);
        ResetFormatKEY(m_vActiveColumnValueLabel[1], strNextKEY, vGetValueAt(iLevel + 1));
    }

    private bool HasLastLevel(KQ_CharSkillBase vSkill) => vSkill.GetSkillLevel(m_btIndex) >= vSkill.GetMaximumLevel();

    /// <summary>
    /// Returns the text key that tells what to do first: level up the needed passive skill, or unlock it.
    /// </summary>
    private static string GetReasonForLevelCap(KQ_InfluenceType eNeeded) =>
        Hero.IsAncientPassive(eNeeded) ? "text_key_ui_ancient_skill_upgrade02" : "text_key_ui_ancient_skill_upgrade01";
}
