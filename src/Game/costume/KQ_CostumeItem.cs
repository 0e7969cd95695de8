namespace Orvane.Game;

/// <summary>A costume of a hero, or a copy to show it.</summary>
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

    /// <summary>Number of stats of a costume.</summary>
    public const int m_iCOSTUME_STAT_COUNT = 3;
    public const int MaxLevel = 20;

    /// <summary>How many costumes a hero can have.</summary>
    public const int MaxOwned = 100;

    // What a hero can get from a costume, as the service knows it.
    public const byte SelectStats = 0;
    public const byte SelectElement = 1;

    private const string StatIDKey = "StatID";
    private const int ApplyPartCount = 3;
    private const int SetCount = (int)KQ_GearSetType.count;

    public KQ_CostumeItemData? m_vCostumeItemData;

    /// <summary>The item set from which the costume has the values of its stats.</summary>
    public KQ_ItemGroupData? m_vBasicGROUP;

    public KQ_ItemGradeType m_eGrade;
    public long m_lGUID;

    /// <summary>How many of the stats are in use.</summary>
    public int m_iUseSTATs = m_iCOSTUME_STAT_COUNT;
    public int m_iUpgrade = 1;

    /// <summary>True for each gear set in which the costume is equipped.</summary>
    public readonly bool[] m_bGearSet = new bool[SetCount];

    /// <summary>True for each gear set that gets the element of the costume.</summary>
    public readonly bool[] m_bEquipElement = new bool[SetCount];

    /// <summary>True for each gear set that gets the stats of the costume.</summary>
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

    /// <summary>The three parts of the gear that get the element of the costume.</summary>
    public KQ_EquipPart[] a_eApplyParts => m_ePartID;

    /// <summary>The three stats of the costume.</summary>
    public KQ_StatType[] a_vUseSTATs => m_vUseSTATs;

    /// <summary>True for each gear set in which the costume is equipped.</summary>
    public bool[] a_bGearSet => m_bGearSet;

    /// <summary>Costume stones that the player gets for selling the costume.</summary>
    public int a_Price
    {
        get
        {
            var iRow = KQ_CostumePriceData.RowID(m_eGrade, m_iUpgrade);
            var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumePriceData>(KQ_ChartType.CostumePrice, iRow);
            return vRow?.a_iPrice ?? 0;
        }
    }

    /// <summary>The row of the costume's grade, which has the prices for improving it.</summary>
    public KQ_ItemGradeData? GradeRow => KQ_ItemGradeData.GetItemGradeData(m_eGrade);

    /// <summary>True if the costume can be upgraded to the next grade.</summary>
    public bool CanAdvance => m_iUpgrade == MaxLevel && m_eGrade < KQ_ItemGradeType.imperishability;

    /// <summary>Gold that the upgrade costs.</summary>
    public int AdvancementGold => (int)((GradeRow?.a_iGradeupCost ?? 0) * (m_vCostumeItemData?.a_fSellRate ?? 0));

    /// <summary>The halcon that the upgrade costs besides gold.</summary>
    public KQ_ResourceType NeededHalcon => KQ_ResourceType.fire_halcon + (int)m_eElementType;

    /// <summary>
    /// True if the costume is locked, or if any gear set uses it. Such costumes are not offered for sale.
    /// </summary>
    public bool IsInUse =>
        m_bLock || m_bGearSet.Contains(true) || m_bSelected.Contains(true) || m_bEquipElement.Contains(true);

    /// <summary>Returns null without a row.</summary>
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

    /// <summary>Reads a row of the service. Most numbers in the names of its values begin with 1.</summary>
    public void Parse(JsonNode vData)
    {
        m_lGUID = KQ_JSONCtrl.GetLONG(vData, m_strGUIDKEY);
        m_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetINT(vData, m_strGradeKEY);
        m_iUpgrade = KQ_JSONCtrl.GetINT(vData, m_strUpgradeKEY);
        m_eElementType = (KQ_ElementType)KQ_JSONCtrl.GetBYTE(vData, m_strElementKEY);
        m_bLock = ReadFlag(m_strLockKEY);
        for (var iSet = 0; iSet < SetCount; iSet++)
        {
            // Whether the costume is equipped in this gear set, and whether it gives the set its stats and its element.
            // Only the names of the first flag count the sets from 0.
            m_bGearSet[iSet] = ReadFlag(KQ_CharacterDB.m_strGearSetKEY + iSet);
            m_bSelected[iSet] = ReadFlag(m_strSelectedKEY + (iSet + 1));
            m_bEquipElement[iSet] = ReadFlag(m_strEquipElementKEY + (iSet + 1));
        }

        for (var i = 0; i < m_vUseSTATs.Length; i++)
            m_vUseSTATs[i] = ToStat(KQ_JSONCtrl.GetINT(vData, StatIDKey + (i + 1)));

        for (var i = 0; i < m_ePartID.Length; i++)
            m_ePartID[i] = (KQ_EquipPart)KQ_JSONCtrl.GetBYTE(vData, m_strPartIDKEY + (i + 1), (byte)KQ_EquipPart.none);

        bool ReadFlag(string strKey) => KQ_JSONCtrl.GetBYTE(vData, strKey) == 1;
    }

    /// <summary>
    /// Adds the costume to a copy of another player's hero. The record says how that hero uses the costume.
    /// </summary>
    public void CreateCostume(CC_COSTUME vRecord, KQ_CharacterDB vCharacter)
    {
        ReadRecord(vRecord);
        var eGearSet = vCharacter.a_eGearSetID;
        SetFlag(m_bGearSet, eGearSet, vRecord.isEquip);
        SetSelect(eGearSet, vRecord.useSTAT);
        SetElementEquip(eGearSet, vRecord.usePART);
        vCharacter.AddAndApplyCostume(this, bNew: true);
    }

    /// <summary>Reads grade, level, element, stats and parts as another client has sent them.</summary>
    private void ReadRecord(CC_COSTUME vRecord)
    {
        m_lGUID = vRecord.m_lGUID;
        m_iUpgrade = vRecord.m_iUpgrade;
        m_eGrade = (KQ_ItemGradeType)vRecord.m_btGrade;
        m_eElementType = (KQ_ElementType)vRecord.m_btElementType;

        // Another client may send lists that are too short. UpdateSTAT calculates the values of the stats.
        for (var i = 0; i < m_vUseSTATs.Length; i++)
        {
            m_vUseSTATs[i] = i < vRecord.m_iSTATs.Count ? (KQ_StatType)vRecord.m_iSTATs[i] : KQ_StatType.None;
            UpdateSTAT(m_vUseSTATs[i]);
        }

        for (var i = 0; i < m_ePartID.Length; i++)
            m_ePartID[i] = i < vRecord.m_iPARTs.Count ? (KQ_EquipPart)vRecord.m_iPARTs[i] : KQ_EquipPart.none;
    }

    /// <summary>Copies element, grade, level and parts of another costume.</summary>
    public void CopyBase(KQ_CostumeItem vOther)
    {
        m_eElementType = vOther.m_eElementType;
        m_eGrade = vOther.m_eGrade;
        m_iUpgrade = vOther.m_iUpgrade;
        vOther.m_ePartID.CopyTo(m_ePartID, 0);
    }

    /// <summary>Returns a copy with another grade and level, to show how the costume was or would be.</summary>
    public KQ_CostumeItem CopyAt(KQ_ItemGradeType eGrade, int iUpgrade)
    {
        var vCopy = new KQ_CostumeItem();
        vCopy.Initialize(m_vCostumeItemData);
        vCopy.CopyBase(this);
        vCopy.m_eGrade = eGrade;
        vCopy.m_iUpgrade = iUpgrade;
        m_vUseSTATs.CopyTo(vCopy.m_vUseSTATs, 0);
        vCopy.UpdateSTATs();
        return vCopy;
    }

    /// <summary>Returns the three stats or parts as ids of the service. The id of a stat is its type plus 1.</summary>
    public int[] GetIDs(KQ_CostumeModifyType eType) =>
        eType == KQ_CostumeModifyType.Part
            ? Array.ConvertAll(m_ePartID, ePart => (int)ePart)
            : Array.ConvertAll(m_vUseSTATs, eStat => (int)eStat + 1);

    /// <summary>Sets the three stats or parts. See <see cref="GetIDs"/>.</summary>
    public void SetIDs(KQ_CostumeModifyType eType, int[] vIDs)
    {
        if (eType == KQ_CostumeModifyType.Part)
            Array.ConvertAll(vIDs, ToPart).CopyTo(m_ePartID, 0);
        else
            Array.ConvertAll(vIDs, ToStat).CopyTo(m_vUseSTATs, 0);
        UpdateSTATs();
    }

    /// <summary>Returns the odin that it costs to draw the stats or parts again.</summary>
    public int GetRedrawPrice(KQ_CostumeModifyType eType) =>
        (eType == KQ_CostumeModifyType.Part ? GradeRow?.a_iCostumePartChangeCost : GradeRow?.a_iCostumeStatChangeCost)
        ?? 0;

    /// <summary>Returns for each gear set whether it gets the stats or the element of the costume.</summary>
    /// <param name="btSelectType"><see cref="SelectStats"/> or <see cref="SelectElement"/>.</param>
    public bool[] GetGearSetFlags(byte btSelectType) => btSelectType == SelectStats ? m_bSelected : m_bEquipElement;

    /// <summary>Returns true if the gear set gets the stats of the costume.</summary>
    public bool GetSelect(KQ_GearSetType eSet) => eSet < KQ_GearSetType.count && m_bSelected[(int)eSet];

    public void SetSelect(KQ_GearSetType eSet, bool bSelect) => SetFlag(m_bSelected, eSet, bSelect);

    /// <summary>Returns true if the gear set gets the element of the costume.</summary>
    public bool GetElementEquipState(KQ_GearSetType eSet) => eSet < KQ_GearSetType.count && m_bEquipElement[(int)eSet];

    public void SetElementEquip(KQ_GearSetType eSet, bool bEquip) => SetFlag(m_bEquipElement, eSet, bEquip);

    /// <summary>Returns the element that a part of the gear gets, or None.</summary>
    public virtual KQ_ElementType GetElementType(KQ_EquipPart ePart) =>
        ePart < KQ_EquipPart.count && Array.IndexOf(m_ePartID, ePart) >= 0 ? m_eElementType : KQ_ElementType.None;

    /// <summary>
    /// Returns whether a hero has equipped the costume in the current gear set, in another one, or not at all.
    /// </summary>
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

    /// <summary>Returns 0 for all but the stats of the costume.</summary>
    public override int CalcSTAT(KQ_StatType eType, int iCoreLevel)
    {
        var iIndex = Array.IndexOf(m_vUseSTATs, eType);
        var hasStat = iIndex >= 0 && iIndex < m_iUseSTATs;
        return hasStat ? base.CalcSTAT(eType, iCoreLevel) : 0;
    }

    /// <summary>Returns the most that all costumes of a gear set together can give to a stat.</summary>
    public int GetMaxCoreStat(KQ_StatType eType) =>
        base.CalcSTAT(eType, KQ_FormulaData.GetCostumeMaxCORE() + 2) * KQ_FormulaData.GetCostumeMaxCOUNT();

    private static KQ_StatType ToStat(int id) => (KQ_StatType)(id > 0 ? id - 1 : id);

    private static KQ_EquipPart ToPart(int id) =>
        id is >= 0 and < (int)KQ_EquipPart.count ? (KQ_EquipPart)id : KQ_EquipPart.none;

    private static void SetFlag(bool[] vFlags, KQ_GearSetType eSet, bool bValue)
    {
        if (eSet < KQ_GearSetType.count)
            vFlags[(int)eSet] = bValue;
    }
}
