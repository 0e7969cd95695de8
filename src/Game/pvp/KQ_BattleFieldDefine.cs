namespace Orvane.Game;

/// <summary>
/// Range of ratings that a battlefield is for, and the times at which damage is raised there. The id is that of the
/// battlefield.
/// </summary>
[ChartRow(KQ_ChartType.BattleFieldDefine)]
public partial class KQ_BattleFieldDefine : KQ_ChartData
{
    /// <summary>Number of times that damage is raised.</summary>
    public const int kCOUNT = 2;

    /// <summary>Seconds since the boss has appeared.</summary>
    public int[] a_iDmgIncreaseTIMEs { get; private set; } = new int[kCOUNT];

    /// <summary>Factors by which damage is multiplied from those times on.</summary>
    public float[] a_fDmgIncreaseRATEs { get; private set; } = new float[kCOUNT];

    public KQ_ItemGradeType a_eMinGrade { get; private set; }
    public KQ_ItemGradeType a_eMaxGrade { get; private set; }
    public int a_iMinLevel { get; private set; }
    public int a_iMaxLevel { get; private set; }

    /// <summary>Returns whether a hero may enter a battlefield, by the rating that the hero has there.</summary>
    public static bool Takes(KQ_StageData vField, KQ_CharacterDB vHero)
    {
        var vRating = DungeonMenu.GetRatingInStage(vField, vHero);
        if (vRating == null)
            return false;

        var vRange = KQ_BattlefieldPrepareCtrl.DefineOf(vField);
        var eGrade = (KQ_ItemGradeType)vRating.a_iRatingCode;
        return vRange?.IsJOIN(vField.a_eDifficulty, eGrade, vRating.a_iRatingLevel) == true;
    }

    /// <summary>
    /// Returns whether a hero whose rating has this grade and level may enter. The hardest battlefield only has a
    /// lowest grade. On the others, grade and level must each be in their own range.
    /// </summary>
    public bool IsJOIN(KQ_Difficulty eDifficulty, KQ_ItemGradeType eGrade, int iLevel)
    {
        if (eGrade < a_eMinGrade)
            return false;

        return eDifficulty switch
        {
            KQ_Difficulty.hard => true,
            KQ_Difficulty.easy or KQ_Difficulty.normal => eGrade <= a_eMaxGrade
                && iLevel >= a_iMinLevel
                && iLevel <= a_iMaxLevel,
            _ => false,
        };
    }

    /// <summary>Returns whether a rating is in the range or above it.</summary>
    public bool InspectionGradeLevel(KQ_ItemGradeType eGrade, int iLevel)
    {
        bool bIsAbove = eGrade > a_eMaxGrade || (eGrade == a_eMaxGrade && iLevel >= a_iMaxLevel);
        bool bIsInRange = eGrade >= a_eMinGrade && iLevel >= a_iMinLevel && iLevel <= a_iMaxLevel;
        return bIsAbove || bIsInRange;
    }

    /// <summary>Returns the factor for damage, or 0 if damage has not been raised yet.</summary>
    /// <param name="fSeconds">Seconds since the boss has appeared.</param>
    public float GetRateByGenTime(float fSeconds)
    {
        int iRaise = Array.FindLastIndex(a_iDmgIncreaseTIMEs, iTime => iTime <= fSeconds);
        return a_fDmgIncreaseRATEs.ElementAtOrDefault(iRaise);
    }

    /// <summary>Returns the range as text, with the names and colours of the ratings.</summary>
    public string ToString(KQ_Difficulty eDifficulty)
    {
        string strMin = FormatRating(a_eMinGrade, a_iMinLevel);
        if (eDifficulty == KQ_Difficulty.hard)
            return Localization.Format("text_key_ui_grade_upper", strMin);

        return $"{strMin} ~ {FormatRating(a_eMaxGrade, a_iMaxLevel)}";
    }

    private static string FormatRating(KQ_ItemGradeType eGrade, int iLevel) =>
        $"[{KQ_ResMGR.GetRatingColorHex(eGrade)}]{Localization.Get($"text_key_rating_{(int)eGrade}")}-{iLevel}[-]";

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iDmgIncreaseTIMEs = ReadInts(vData, "iDmgIncreaseTime", kCOUNT);
        a_fDmgIncreaseRATEs = ReadFloats(vData, "fDmgIncreaseRate", kCOUNT);
    }
}
