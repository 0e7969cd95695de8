namespace Orvane.Game;

/// <summary>
/// Finds the ancient sets by category and position. A category lists five for each class, in the order of the elements.
/// </summary>
public static class AncientSets
{
    public const int Categories = 4;
    public const int InACategory = (int)KQ_ElementType.Count;
    public const KQ_AncientPartFlag AllParts = (KQ_AncientPartFlag)KQ_Constant.m_eAncientFullPartFlag;
    public const KQ_AncientPassiveFlag AllCategoryPassives = KQ_AncientPassiveFlag.final - 1;
    public const int LeastPieceLevel = 20;

    private const int m_iAncientPassiveSkillBaseID = 1000000;

    [AssetName(typeof(Drawing))]
    private const string FinalSign = "sign_02";

    public static KQ_ItemGroupData At(int iClassIndex, KQ_InfluenceType eCategory, int iPosition) =>
        KQ_ItemGroupData.a_dicCategoryDATA[eCategory][iClassIndex * InACategory + iPosition];

    public static int[] IDsOf(KQ_CharacterDB vCharacter, KQ_InfluenceType eCategory) =>
        [.. Enumerable.Range(0, InACategory).Select(i => At(vCharacter.a_iID - 1, eCategory, i).a_iID)];

    /// <summary>All classes call a set as the first one does.</summary>
    public static string GetAncientNameKEY(KQ_InfluenceType eCategory, int iPosition) =>
        At(0, eCategory, iPosition).a_strNameSetKey;

    public static string CategoryKey(KQ_InfluenceType eCategory) => $"text_key_item_category_0{(int)eCategory}";

    public static string SignOf(KQ_InfluenceType eCategory) =>
        eCategory == KQ_InfluenceType.Final ? FinalSign : KQ_ResMGR.GetAncientMarkICOM((int)eCategory - 1);

    public static Colour ColourOf(KQ_ElementType eElement) =>
        ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(eElement) with { A = 1 });

    public static int PassiveSkillID(KQ_InfluenceType eCategory) => m_iAncientPassiveSkillBaseID + (int)eCategory;

    /// <param name="iPanelID">A set's id, or 1 to 5 for a passive.</param>
    public static int GetSkillID(int iPanelID) =>
        iPanelID switch
        {
            < 1 => 0,
            <= (int)KQ_InfluenceType.Final => PassiveSkillID((KQ_InfluenceType)iPanelID),
            _ => KQ_AncientForce.ActiveSkillID(iPanelID),
        };

    public static KQ_CharSkillData? SkillRow(int iPanelID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, GetSkillID(iPanelID));

    public static KQ_AncientSkillLiberateData? FindLiberationCosts(int iPanelID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_AncientSkillLiberateData>(KQ_ChartType.Ancient_Skill_Liberate, iPanelID);

    /// <summary>The ten items of a set's first variant, in the order of their parts.</summary>
    public static List<KQ_ItemData> PiecesOf(int iSetGroupID) =>
        [.. KQ_ItemData.a_vBookItemData.Where(vRow => vRow.a_iSetGroup == iSetGroupID && vRow.a_btSetID == 0)];

    /// <summary>Whether an item is good enough to be registered to a set, and free to go.</summary>
    public static bool IsOffering(KQ_CharacterDB vOwner, KQ_GearItem vItem, int iSetGroupID) =>
        vItem is { a_eGrade: KQ_ItemGradeType.imperishability, a_iUpgrade: >= LeastPieceLevel, a_bLock: false }
        && vItem.a_vItemData?.a_iSetGroup == iSetGroupID
        && vItem.IsEquipped(vOwner) == KQ_EquipType.none;

    /// <summary>A challenge to collect pieces of the applied set, which a change of set starts over.</summary>
    public static bool CollectsPieces(KQ_MissionData? vMission, int iSlot) =>
        vMission?.a_eMissionType == KQ_MissionType.challenge
        && vMission.GetCondition(KQ_MissionConditionType.liberate_ancient_item_acquisition) != null
        && vMission.IsForSlot(iSlot);

    public static long GoldFor(long lTributes) => (long)(lTributes * (double)KQ_FormulaData.GetAncientResourceGold());
}
