namespace Orvane.Game;

/// <summary>An owned costume, or a shop's or a preview's copy of one.</summary>
public class KQ_CostumeItem : KQ_FormulaDB
{
    public const string m_strGUIDKEY = "GUID";
    public const string m_strGradeKEY = "Grade";
    public const string m_strUpgradeKEY = "Upgrade";
    public const string m_strElementKEY = "Element";
    public const string m_strLockKEY = "Lock";
    public const string m_strSelectedKEY = "Selected";
    public const string m_strEquipElementKEY = "Equip Element";
    public const string m_strPartIDKEY = "PartID";
    public const int m_iCOSTUME_STAT_COUNT = 3;
    public const int MaxLevel = 20;
    public const int MostOwned = 100;

    // The two types of a select call.
    public const byte SelectStats = 0;
    public const byte SelectElement = 1;

    private const string StatIDKey = "StatID";
    private const int ApplyPartCount = 3;
    private const int SetCount = (int)KQ_GearSetType.count;

    public KQ_CostumeItemData? m_vCostumeItemData;

    /// <summary>The item group that gives the base values of the stats.</summary>
    public KQ_ItemGroupData? m_vBasicGROUP;

    public KQ_ItemGradeType m_eGrade;
    public long m_lGUID;
    public int m_iUseSTATs = m_iCOSTUME_STAT_COUNT;
    public int m_iUpgrade = 1;
    public readonly bool[] m_bGearSet = new bool[SetCount];
    public readonly bool[] m_bEquipElement = new bool[SetCount];
    public readonly bool[] m_bSelected = new bool[SetCount];
    public bool m_bLock;
    public bool m_bNew;
    public KQ_ElementType m_eElementType = KQ_ElementType.None;
    public readonly KQ_EquipPart[] m_ePartID = new KQ_EquipPart[ApplyPartCount];
    public readonly KQ_StatType[] m_vUseSTATs = new KQ_StatType[m_iCOSTUME_STAT_COUNT];

    public KQ_CostumeItemData? a_vCostumeItemData => m_vCostumeItemData;
    public KQ_ItemGradeType a_eGrade
    {
        get => m_eGrade;
        set => m_eGrade = value;
    }
    public long a_lGUID
    {
        get => m_lGUID;
        set => m_lGUID = value;
    }
    public int a_iUpgrade
    {
        get => m_iUpgrade;
        set => m_iUpgrade = value;
    }
    public bool a_bLock
    {
        get => m_bLock;
        set => m_bLock = value;
    }
    public bool a_bNew
    {
        get => m_bNew;
        set => m_bNew = value;
    }
    public int a_iUseSTATs
    {
        get => m_iUseSTATs;
        set => m_iUseSTATs = value;
    }
    public KQ_ElementType a_eElementType => m_eElementType;

    /// <summary>The equipment parts that take the costume's element.</summary>
    public KQ_EquipPart[] a_eApplyParts => m_ePartID;

    public KQ_StatType[] a_vUseSTATs => m_vUseSTATs;

    /// <summary>By gear set, whether the costume is worn there.</summary>
    public bool[] a_bGearSet => m_bGearSet;

    public int a_Price =>
        KQ_GlobalChartMGR
            .a_inst.GetData<KQ_CostumePriceData>(
                KQ_ChartType.CostumePrice,
                KQ_CostumePriceData.RowID(m_eGrade, m_iUpgrade)
            )
            ?.a_iPrice
        ?? 0;

    public KQ_ItemGradeData? GradeRow => KQ_ItemGradeData.GetItemGradeData(m_eGrade);

    public bool CanAdvance => m_iUpgrade == MaxLevel && m_eGrade < KQ_ItemGradeType.imperishability;

    public int AdvancementGold => (int)((GradeRow?.a_iGradeupCost ?? 0) * (m_vCostumeItemData?.a_fSellRate ?? 0));

    /// <summary>What advancing it takes besides gold.</summary>
    public KQ_ResourceType ElementStone => KQ_ResourceType.fire_halcon + (int)m_eElementType;

    /// <summary>Worn, locked or applied in any set, so that the sell mode passes it over.</summary>
    public bool IsInUse =>
        m_bLock || m_bGearSet.Contains(true) || m_bSelected.Contains(true) || m_bEquipElement.Contains(true);

    public static T? CreateCostume<T>(KQ_CostumeItemData? vData)
        where T : KQ_CostumeItem
    {
        if (vData == null)
            return null;

        var vCostume = new KQ_CostumeItem();
        vCostume.Initialize(vData);
        return vCostume as T;
    }

    public virtual void Initialize(KQ_CostumeItemData? vData)
    {
        m_vCostumeItemData = vData;
        m_vBasicGROUP = vData == null ? null : KQ_ItemGroupData.GetItemGroupData(vData.a_iSetGroup);
    }

    /// <summary>Reads a server row. Its worn flags count from 0, all its other numbered keys from 1.</summary>
    public void Parse(JsonNode vData)
    {
        bool Flag(string strKey) => KQ_JSONCtrl.GetBYTE(vData, strKey) == 1;

        m_lGUID = KQ_JSONCtrl.GetLONG(vData, m_strGUIDKEY);
        m_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetINT(vData, m_strGradeKEY);
        m_iUpgrade = KQ_JSONCtrl.GetINT(vData, m_strUpgradeKEY);
        m_eElementType = (KQ_ElementType)KQ_JSONCtrl.GetBYTE(vData, m_strElementKEY);
        m_bLock = Flag(m_strLockKEY);
        for (int iSet = 0; iSet < SetCount; iSet++)
        {
            m_bGearSet[iSet] = Flag(KQ_CharacterDB.m_strGearSetKEY + iSet);
            m_bSelected[iSet] = Flag(m_strSelectedKEY + (iSet + 1));
            m_bEquipElement[iSet] = Flag(m_strEquipElementKEY + (iSet + 1));
        }
        for (int i = 0; i < m_vUseSTATs.Length; i++)
            m_vUseSTATs[i] = StatOf(KQ_JSONCtrl.GetINT(vData, StatIDKey + (i + 1)));
        for (int i = 0; i < m_ePartID.Length; i++)
            m_ePartID[i] = (KQ_EquipPart)KQ_JSONCtrl.GetBYTE(vData, m_strPartIDKEY + (i + 1), (byte)KQ_EquipPart.none);
    }

    /// <summary>Fills the record from another player's snapshot and hands it to that player's character.</summary>
    public void CreateCostume(CC_COSTUME vSnapshot, KQ_CharacterDB vCharacter)
    {
        m_lGUID = vSnapshot.m_lGUID;
        m_iUpgrade = vSnapshot.m_iUpgrade;
        m_eGrade = (KQ_ItemGradeType)vSnapshot.m_btGrade;
        m_eElementType = (KQ_ElementType)vSnapshot.m_btElementType;

        // The lists come from a peer and may be short.
        for (int i = 0; i < m_vUseSTATs.Length; i++)
        {
            m_vUseSTATs[i] = i < vSnapshot.m_iSTATs.Count ? (KQ_StatType)vSnapshot.m_iSTATs[i] : KQ_StatType.None;
            UpdateSTAT(m_vUseSTATs[i]);
        }
        for (int i = 0; i < m_ePartID.Length; i++)
            m_ePartID[i] = i < vSnapshot.m_iPARTs.Count ? (KQ_EquipPart)vSnapshot.m_iPARTs[i] : KQ_EquipPart.none;

        // The worn flag is what dresses the copy of this character that a profile or a duel makes.
        SetFlag(m_bGearSet, vCharacter.a_eGearSetID, vSnapshot.isEquip);
        SetSelect(vCharacter.a_eGearSetID, vSnapshot.useSTAT);
        SetElementEquip(vCharacter.a_eGearSetID, vSnapshot.usePART);
        vCharacter.GiveCOSTUME(this, true);
    }

    /// <summary>Copies what a preview needs: element, grade, upgrade level and apply parts.</summary>
    public void CopyBase(KQ_CostumeItem vOther)
    {
        m_eElementType = vOther.m_eElementType;
        m_eGrade = vOther.m_eGrade;
        m_iUpgrade = vOther.m_iUpgrade;
        vOther.m_ePartID.CopyTo(m_ePartID, 0);
    }

    /// <summary>
    /// A record that nobody owns, with this one's element, stats and parts at another grade and level.
    /// </summary>
    public KQ_CostumeItem CopyAt(KQ_ItemGradeType eGrade, int iUpgrade)
    {
        var vCopy = new KQ_CostumeItem();
        vCopy.Initialize(m_vCostumeItemData);
        vCopy.CopyBase(this);
        (vCopy.m_eGrade, vCopy.m_iUpgrade) = (eGrade, iUpgrade);
        m_vUseSTATs.CopyTo(vCopy.m_vUseSTATs, 0);
        vCopy.UpdateSTATs();
        return vCopy;
    }

    /// <summary>The three stats or parts as they travel: a stat's id is its type + 1.</summary>
    public int[] GetIDs(KQ_CostumeModifyType eType) =>
        eType == KQ_CostumeModifyType.Part
            ? Array.ConvertAll(m_ePartID, ePart => (int)ePart)
            : Array.ConvertAll(m_vUseSTATs, eStat => (int)eStat + 1);

    public void SetIDs(KQ_CostumeModifyType eType, int[] vIDs)
    {
        if (eType == KQ_CostumeModifyType.Part)
            Array.ConvertAll(vIDs, PartOf).CopyTo(m_ePartID, 0);
        else
            Array.ConvertAll(vIDs, StatOf).CopyTo(m_vUseSTATs, 0);
        UpdateSTATs();
    }

    /// <summary>The odin that drawing its parts or stats anew costs.</summary>
    public int ChangeCost(KQ_CostumeModifyType eType) =>
        (eType == KQ_CostumeModifyType.Part ? GradeRow?.a_iCostumePartChangeCost : GradeRow?.a_iCostumeStatChangeCost)
        ?? 0;

    /// <summary>By gear set, whether its stats or its element are applied there.</summary>
    public bool[] FlagsOf(byte btSelectType) => btSelectType == SelectStats ? m_bSelected : m_bEquipElement;

    public bool GetSelect(KQ_GearSetType eSet) => eSet < KQ_GearSetType.count && m_bSelected[(int)eSet];

    public void SetSelect(KQ_GearSetType eSet, bool bSelect) => SetFlag(m_bSelected, eSet, bSelect);

    public bool GetElementEquipState(KQ_GearSetType eSet) => eSet < KQ_GearSetType.count && m_bEquipElement[(int)eSet];

    public void SetElementEquip(KQ_GearSetType eSet, bool bEquip) => SetFlag(m_bEquipElement, eSet, bEquip);

    public virtual KQ_ElementType GetElementType(KQ_EquipPart ePart) =>
        ePart < KQ_EquipPart.count && Array.IndexOf(m_ePartID, ePart) >= 0 ? m_eElementType : KQ_ElementType.None;

    public KQ_EquipType IsEquip(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter == null)
            return KQ_EquipType.none;
        if (vCharacter.IsCostumeEquipped(this))
            return KQ_EquipType.currentslot;

        foreach (var eSet in KQ_CharacterDB.GearSets)
        {
            if (vCharacter.IsCostumeEquipped(this, eSet))
                return KQ_EquipType.anotherslot;
        }
        return KQ_EquipType.none;
    }

    public override float GetStatRate(KQ_FormulaData? vFormula) => KQ_FormulaData.GetCostumeRate();

    public override float GetBASIC(KQ_StatType eType) =>
        m_vBasicGROUP != null && eType is >= 0 and < KQ_StatType.BasicCount
            ? m_vBasicGROUP.a_vSTATs[(int)eType]
            : base.GetBASIC(eType);

    public override int GetCoreLevel() => GetCoreLevel(m_eGrade, m_iUpgrade, m_vCostumeItemData?.a_iCoreLevel ?? 0);

    public virtual int GetCoreLevel(KQ_ItemGradeType eGrade, int iUpgrade, int iCoreLevel) =>
        KQ_ItemGradeData.GetItemGradeData(eGrade) is { } vGrade
            ? (int)vGrade.CoreLevelAt(iUpgrade, iCoreLevel)
            : base.GetCoreLevel();

    public override int CalcSTAT(KQ_StatType eType, int iCoreLevel) =>
        Array.IndexOf(m_vUseSTATs, eType) is >= 0 and var iSlot && iSlot < m_iUseSTATs
            ? base.CalcSTAT(eType, iCoreLevel)
            : 0;

    /// <summary>The most that a full selection of costumes can give of a stat.</summary>
    public int GetMaxCoreStat(KQ_StatType eType) =>
        base.CalcSTAT(eType, KQ_FormulaData.GetCostumeMaxCORE() + 2) * KQ_FormulaData.GetCostumeMaxCOUNT();

    private static KQ_StatType StatOf(int id) => (KQ_StatType)(id > 0 ? id - 1 : id);

    private static KQ_EquipPart PartOf(int id) =>
        id is >= 0 and < (int)KQ_EquipPart.count ? (KQ_EquipPart)id : KQ_EquipPart.none;

    private static void SetFlag(bool[] vFlags, KQ_GearSetType eSet, bool bValue)
    {
        if (eSet < KQ_GearSetType.count)
            vFlags[(int)eSet] = bValue;
    }
}
