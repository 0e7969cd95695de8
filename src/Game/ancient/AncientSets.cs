namespace Orvane.Game;

/// <summary>
/// Rules of ancient sets, and ways to find their rows. Each lineage has a set for each class and element. Both the game
/// and the service use this class.
/// </summary>
public static class AncientSets
{
    /// <summary>Number of lineages.</summary>
    public const int LineageCount = 4;

    /// <summary>Number of sets that a class has in each lineage: one for each element.</summary>
    public const int SetsPerLineage = (int)KQ_ElementType.Count;

    /// <summary>The flags of all ten parts.</summary>
    public const KQ_AncientPartFlag AllParts = (KQ_AncientPartFlag)KQ_Constant.m_eAncientFullPartFlag;

    /// <summary>The flags of the passive skills of all lineages.</summary>
    public const KQ_AncientPassiveFlag AllCategoryPassives = KQ_AncientPassiveFlag.final - 1;

    /// <summary>Lowest level that an item must have to be registered.</summary>
    public const int MinPieceLevel = 20;

    /// <summary>
    /// Highest level of a set's active skill until the player unlocks the passive skill of the lineage.
    /// </summary>
    public static int ActiveLevelCapWithoutPassive => (int)KQ_FormulaData.GetAncientActiveLevelMAX(iIndex: 0);

    /// <summary>Highest level of a set's active skill until the player unlocks the final passive skill.</summary>
    public static int ActiveLevelCapWithoutFinal => (int)KQ_FormulaData.GetAncientActiveLevelMAX(iIndex: 1);

    // Added to a KQ_InfluenceType, this is the id of the passive skill.
    private const int m_iAncientPassiveSkillBaseID = 1000000;

    [AssetName(typeof(Drawing))]
    private const string FinalSign = "sign_02";

    /// <summary>Returns the row of a set.</summary>
    /// <param name="iClassIndex">The id of the class minus 1.</param>
    /// <param name="iPosition">The <see cref="KQ_ElementType"/>.</param>
    public static KQ_ItemGroupData GetSetRow(int iClassIndex, KQ_InfluenceType eCategory, int iPosition) =>
        KQ_ItemGroupData.a_dicCategoryDATA[eCategory][iClassIndex * SetsPerLineage + iPosition];

    /// <summary>Returns the ids of the sets that a hero can have in a lineage, by element.</summary>
    public static int[] GetSetIDs(KQ_CharacterDB vCharacter, KQ_InfluenceType eCategory) =>
        [.. Enumerable.Range(0, SetsPerLineage).Select(i => GetSetRow(vCharacter.a_iID - 1, eCategory, i).a_iID)];

    /// <summary>Returns the text key of a set's name. It is the same for all classes.</summary>
    public static string GetAncientNameKEY(KQ_InfluenceType eCategory, int iPosition) =>
        GetSetRow(iClassIndex: 0, eCategory, iPosition).a_strNameSetKey;

    /// <summary>Returns the text key of a lineage's name.</summary>
    public static string GetLineageNameKey(KQ_InfluenceType eCategory) => $"text_key_item_category_0{(int)eCategory}";

    /// <summary>Returns the drawing that stands for a lineage.</summary>
    public static string GetLineageSign(KQ_InfluenceType eCategory) =>
        eCategory == KQ_InfluenceType.Final ? FinalSign : KQ_ResMGR.GetAncientMarkICOM((int)eCategory - 1);

    public static Colour ColourOf(KQ_ElementType eElement) =>
        ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(eElement) with { A = 1 });

    /// <summary>Returns the id of a lineage's passive skill.</summary>
    public static int GetPassiveSkillID(KQ_InfluenceType eCategory) => m_iAncientPassiveSkillBaseID + (int)eCategory;

    /// <summary>Returns the id of a set's active skill or of a passive skill.</summary>
    /// <param name="iPanelID">The id of a set, or a <see cref="KQ_InfluenceType"/> for a passive skill.</param>
    public static int GetSkillID(int iPanelID) =>
        iPanelID switch
        {
            < 1 => 0,
            <= (int)KQ_InfluenceType.Final => GetPassiveSkillID((KQ_InfluenceType)iPanelID),
            _ => KQ_AncientForce.GetActiveSkillID(iPanelID),
        };

    /// <summary>Returns the row of the skill. See <see cref="GetSkillID"/> for the parameter.</summary>
    public static KQ_CharSkillData? FindSkillRow(int iPanelID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, GetSkillID(iPanelID));

    /// <summary>Returns what it costs to unlock the skill. See <see cref="GetSkillID"/> for the parameter.</summary>
    public static KQ_AncientSkillLiberateData? FindLiberationCosts(int iPanelID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_AncientSkillLiberateData>(KQ_ChartType.Ancient_Skill_Liberate, iPanelID);

    /// <summary>
    /// Returns the ten items of a set, by part. Each set has two variants, and this is the first one.
    /// </summary>
    public static List<KQ_ItemData> GetPieces(int iSetGroupID) =>
        [.. KQ_ItemData.a_vBookItemData.Where(vRow => vRow.a_iSetGroup == iSetGroupID && vRow.a_btSetID == 0)];

    /// <summary>
    /// Returns true if an item can be registered for a set. Registering uses the item up, so it must not be equipped or
    /// locked.
    /// </summary>
    public static bool CanRegister(KQ_CharacterDB vOwner, KQ_GearItem vItem, int iSetGroupID)
    {
        var isGoodEnough = vItem.a_eGrade == KQ_ItemGradeType.imperishability && vItem.a_iUpgrade >= MinPieceLevel;
        var isPartOfSet = vItem.a_vItemData?.a_iSetGroup == iSetGroupID;
        var isInUse = vItem.a_bLock || vItem.IsEquipped(vOwner) != KQ_EquipType.none;
        return isGoodEnough && isPartOfSet && !isInUse;
    }

    /// <summary>
    /// Returns true for missions that count items of the selected set. They begin again when the player selects another
    /// set.
    /// </summary>
    /// <param name="iSlot">The slot of the hero.</param>
    public static bool CountsRegisteredItems(KQ_MissionData? vMission, int iSlot) =>
        vMission?.a_eMissionType == KQ_MissionType.challenge
        && vMission.GetCondition(KQ_MissionConditionType.liberate_ancient_item_acquisition) != null
        && vMission.IsForSlot(iSlot);

    /// <summary>Returns the gold that it costs to offer this many tributes.</summary>
    public static long GetTributePrice(long lTributes) =>
        (long)(lTributes * (double)KQ_FormulaData.GetAncientResourceGold());
}
