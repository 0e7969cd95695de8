namespace Orvane.Game;

/// <summary>The ratings that may enter the battlefield with this id, and when its damage rises.</summary>
[ChartRow(KQ_ChartType.BattleFieldDefine)]
public partial class KQ_BattleFieldDefine : KQ_ChartData
{
    public const int kCOUNT = 2;

    public int[] a_iDmgIncreaseTIMEs { get; private set; } = new int[kCOUNT];
    public float[] a_fDmgIncreaseRATEs { get; private set; } = new float[kCOUNT];

    public KQ_ItemGradeType a_eMinGrade { get; private set; }
    public KQ_ItemGradeType a_eMaxGrade { get; private set; }
    public int a_iMinLevel { get; private set; }
    public int a_iMaxLevel { get; private set; }

    /// <summary>By the rating that the hero would have on that field.</summary>
    public static bool Takes(KQ_StageData vField, KQ_CharacterDB vHero) =>
        DungeonMenu.GetRatingInStage(vField, vHero) is { } vRating
        && KQ_BattlefieldPrepareCtrl
            .DefineOf(vField)
            ?.IsJOIN(vField.a_eDifficulty, (KQ_ItemGradeType)vRating.a_iRatingCode, vRating.a_iRatingLevel) == true;

    /// <summary>
    /// The hardest field has no upper bound. On the others, grade and level are each held against their own.
    /// </summary>
    public bool IsJOIN(KQ_Difficulty eDifficulty, KQ_ItemGradeType eGrade, int iLevel) =>
        eGrade >= a_eMinGrade
        && eDifficulty switch
        {
            KQ_Difficulty.hard => true,
            KQ_Difficulty.easy or KQ_Difficulty.normal => eGrade <= a_eMaxGrade
                && iLevel >= a_iMinLevel
                && iLevel <= a_iMaxLevel,
            _ => false,
        };

    /// <summary>Whether a rating reaches the range; one above it does too.</summary>
    public bool InspectionGradeLevel(KQ_ItemGradeType eGrade, int iLevel) =>
        eGrade > a_eMaxGrade
        || (eGrade == a_eMaxGrade && iLevel >= a_iMaxLevel)
        || (eGrade >= a_eMinGrade && iLevel >= a_iMinLevel && iLevel <= a_iMaxLevel);

    /// <summary>0 before the first fury.</summary>
    public float GetRateByGenTime(float fSeconds) =>
        a_fDmgIncreaseRATEs.ElementAtOrDefault(Array.FindLastIndex(a_iDmgIncreaseTIMEs, iTime => iTime <= fSeconds));

    /// <summary>The range, in the words and colours of the ratings.</summary>
    public string ToString(KQ_Difficulty eDifficulty)
    {
        return eDifficulty == KQ_Difficulty.hard
            ? Localization.Format("text_key_ui_grade_upper", Bound(a_eMinGrade, a_iMinLevel))
            : $"{Bound(a_eMinGrade, a_iMinLevel)} ~ {Bound(a_eMaxGrade, a_iMaxLevel)}";

        static string Bound(KQ_ItemGradeType eGrade, int iLevel) =>
            Localization.Format(
                "text_key_format_rating_level_incolor",
                KQ_ResMGR.GetRatingColorHex(eGrade),
                Localization.Get($"text_key_rating_{(int)eGrade}"),
                iLevel
            );
    }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iDmgIncreaseTIMEs = ReadInts(vData, "iDmgIncreaseTime", kCOUNT);
        a_fDmgIncreaseRATEs = ReadFloats(vData, "fDmgIncreaseRate", kCOUNT);
    }
}
