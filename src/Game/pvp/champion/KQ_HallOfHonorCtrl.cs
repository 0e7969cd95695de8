using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Lists of the hall of honour.</summary>
public enum KQ_HallOfHonorCategoryType : byte
{
    /// <summary>Heroes by the total time as champion.</summary>
    accumulate,

    /// <summary>Heroes by the longest time as champion without a break.</summary>
    duration,
    count,
}

/// <summary>A hero in the hall of honour.</summary>
public sealed class KQ_HallOfHonorData
{
    /// <summary>Record from which level and picture are taken. Null if the class is unknown.</summary>
    private KQ_CharacterDB? m_vCharDB;

    public int a_iRanking { get; private set; }
    public long a_lAccNo { get; private set; }
    public long a_lCharNo { get; private set; }
    public string a_strNickName { get; private set; } = "";
    public KQ_ClassType a_eClassType { get; private set; }
    public string a_strGameDB { get; private set; } = "";

    /// <summary>Time as champion in seconds.</summary>
    public int a_iSecond { get; private set; }

    public int a_iLevel => m_vCharDB?.a_iLevel ?? 1;
    public long a_lExp => m_vCharDB?.a_lEXP ?? 1;
    public string? a_strIconName => m_vCharDB?.a_strUIIcon;

    /// <summary>Reads an entry of a list.</summary>
    public void FromJSON(JsonNode? vRow, KQ_HallOfHonorCategoryType eType)
    {
        if (vRow == null || eType >= KQ_HallOfHonorCategoryType.count)
            return;

        // Each hero has two ranks: S by the sum of the time as champion, C by the longest continuous time.
        bool bIsTotal = eType == KQ_HallOfHonorCategoryType.accumulate;
        a_iRanking = KQ_JSONCtrl.GetINT(vRow, bIsTotal ? "RankS" : "RankC");
        a_iSecond = KQ_JSONCtrl.GetINT(vRow, bIsTotal ? "SumSecond" : "ConSecond");
        a_lAccNo = KQ_JSONCtrl.GetLONG(vRow, "AccNo");
        a_lCharNo = KQ_JSONCtrl.GetLONG(vRow, "CharNo");
        a_strNickName = KQ_JSONCtrl.Get(vRow, "NickName", "");
        a_strGameDB = $"{KQ_JSONCtrl.GetBYTE(vRow, "GameDB")}";
        a_eClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vRow, "Class");

        var vClass = KQ_ClassData.GetClassData(a_eClassType);
        if (vClass == null)
            return;

        // This record calculates the level from the experience, and knows the picture of the class.
        m_vCharDB = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass);
        m_vCharDB.a_lEXP = KQ_JSONCtrl.GetLONG(vRow, "EXP");
        m_vCharDB.UpdateSTATs();
    }

    /// <summary>Reads the entry of the player's own hero. Without a row, the hero has never been champion.</summary>
    public void JsonToMyData(JsonNode? vRow, KQ_HallOfHonorCategoryType eType)
    {
        a_strNickName = Account.a_strNickName;
        m_vCharDB = Account.GetCharacterDB();
        if (vRow == null || eType >= KQ_HallOfHonorCategoryType.count)
            return;

        bool bIsTotal = eType == KQ_HallOfHonorCategoryType.accumulate;
        a_iRanking = KQ_JSONCtrl.GetINT(vRow, bIsTotal ? "My RankS" : "My RankC");
        a_iSecond = KQ_JSONCtrl.GetINT(vRow, bIsTotal ? "SumSec" : "ConSec");
    }
}

/// <summary>The hall of honour: all heroes who have been the arena's champion, in two lists.</summary>
public class KQ_HallOfHonorCtrl : KQ_SimpleComp
{
    /// <summary>Names of the lists, by <see cref="KQ_HallOfHonorCategoryType"/>.</summary>
    private static readonly string[] m_strCategoryKEYs =
    [
        "text_key_ui_hall_of_honor_category001",
        "text_key_ui_hall_of_honor_category002",
    ];

    /// <summary>Explanations of the lists, by <see cref="KQ_HallOfHonorCategoryType"/>.</summary>
    private static readonly string[] m_strRankingCategoryExplainKEYs =
    [
        "text_key_ui_hall_of_honor_for_accumulate_ex",
        "text_key_ui_hall_of_honor_for_continuity_ex",
    ];

    [Needed]
    public LocalizedLabel m_vCategoryName = null!,
        m_vCategoryExplain = null!;

    [Needed]
    public ListView m_vList = null!;

    /// <summary>The entry of the player's own hero.</summary>
    [Needed]
    public KQ_HallOfHonorItemCtrl m_vMyInfo = null!;

    /// <summary>The list that was requested last. The reply does not say which list it contains.</summary>
    private KQ_HallOfHonorCategoryType m_eCurrCategory;

    /// <summary>The list that is shown. It stays until the requested list has been loaded.</summary>
    private KQ_HallOfHonorCategoryType m_eShown = KQ_HallOfHonorCategoryType.count;

    public void ResetCTRL() => RequestList(KQ_HallOfHonorCategoryType.accumulate);

    /// <summary>Changes to the other list.</summary>
    public void DoCategoryChange()
    {
        bool bShowsTotal = m_eShown == KQ_HallOfHonorCategoryType.accumulate;
        RequestList(bShowsTotal ? KQ_HallOfHonorCategoryType.duration : KQ_HallOfHonorCategoryType.accumulate);
    }

    public void DoRequestHallOfHonorList() =>
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.StartWithInputLocked(
                Account.DoAPI_LOAD_HALL_OF_HONOR(
                    m_eCurrCategory,
                    CreateEventDelegate(this, nameof(OnHallOfHonorListResponse))
                )
            );

    /// <summary>Shows the loaded list and the entry of the player's hero.</summary>
    public void OnHallOfHonorListResponse(KQ_HallOfHonorData vMyDATA, KQ_HallOfHonorData[] vDATAs)
    {
        m_eShown = m_eCurrCategory;
        ResetLocalizeKEY(m_vCategoryName, m_strCategoryKEYs[(int)m_eShown]);
        ResetLocalizeKEY(m_vCategoryExplain, m_strRankingCategoryExplainKEYs[(int)m_eShown]);
        m_vMyInfo.Owner.SetActive(true);
        m_vMyInfo.ResetCTRL(m_eCurrCategory, vMyDATA);
        OnResponseHallOfHonorList(vDATAs);
    }

    public void OnResponseHallOfHonorList(KQ_HallOfHonorData[] vDATAs)
    {
        var eCategory = m_eCurrCategory;
        m_vList.Show(vDATAs, (KQ_HallOfHonorItemCtrl vRow, KQ_HallOfHonorData vDATA) =>
            vRow.ResetCTRL(eCategory, vDATA)
        );
        m_vList.Scroll.ResetToStart();
    }

    private void RequestList(KQ_HallOfHonorCategoryType eCategory)
    {
        m_eCurrCategory = eCategory;
        DoRequestHallOfHonorList();
    }
}

/// <summary>Row of a hero in the hall of honour.</summary>
public class KQ_HallOfHonorItemCtrl : KQ_SimpleComp
{
    /// <summary>Texts beside the time, by <see cref="KQ_HallOfHonorCategoryType"/>.</summary>
    private static readonly string[] m_strRankInfoByCategoryKEYs =
    [
        "text_key_ui_hall_of_honor_for_accumulate_top1",
        "text_key_ui_hall_of_honor_for_continuity_top1",
    ];

    [Needed]
    public RankBadge m_vRank = null!;

    [Needed]
    public Sprite m_vClassIcon = null!;

    [Needed]
    public Label m_vLevelLabel = null!,
        m_vNameLabel = null!,
        m_vTimeLabel = null!;

    [Needed]
    public LocalizedLabel m_vRankInfoByCategory = null!;

    private KQ_HallOfHonorData? m_vDATA;

    /// <summary>Returns a time as champion as text. For 0 seconds, it says that there was none.</summary>
    public static string WordReign(int iSeconds) =>
        iSeconds > 0
            ? TextFormatter.DurationFromLargestUnit(TimeSpan.FromSeconds(iSeconds))
            : Localization.Get("text_key_ui_hall_of_honor_unregistered");

    public void ResetCTRL(KQ_HallOfHonorCategoryType eCategory, KQ_HallOfHonorData vDATA)
    {
        m_vDATA = vDATA;
        ResetLocalizeKEY(m_vRankInfoByCategory, m_strRankInfoByCategoryKEYs.ElementAtOrDefault((int)eCategory));
        m_vRank.Show(vDATA.a_iRanking);
        ResetClassIcon(vDATA.a_strIconName);
        ResetInfoLabel(vDATA);
    }

    /// <summary>Loads and shows the hero's profile, but not that of one of the player's own heroes.</summary>
    public void OnDetailInfo()
    {
        if (m_vDATA == null || m_vDATA.a_lCharNo == 0)
            return;

        // Each of the two numbers is enough to recognise the player's own entry.
        bool bIsOwnEntry =
            m_vDATA.a_lAccNo == Account.a_lSerialNO || m_vDATA.a_lCharNo == Account.GetCharacterDB()?.a_lSerialNO;
        if (bIsOwnEntry)
            return;

        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.StartWithInputLocked(
                Account.DoAPI_HALL_OF_HONOR_DETAILINFO(
                    m_vDATA.a_strGameDB,
                    m_vDATA.a_lCharNo,
                    CreateEventDelegate(this, nameof(OnDetailResponse))
                )
            );
    }

    /// <summary>Shows the loaded profile in the town.</summary>
    public void OnDetailResponse(
        KQ_GearItem?[] vGEARs,
        KQ_CharSkillBase?[] vSKILLs,
        KQ_CostumeItem?[]? vCOSTUMEs,
        KQ_AncientForce[]? vANCIENTs,
        string strGuildName,
        int iGuildSymbol,
        KQ_GearSetType eGearSet
    )
    {
        if (m_vDATA == null || KQ_UIBase.a_vCurrentUI.OrNull() is not KQ_SquareUI vTown)
            return;

        vTown.ShowUserInfo(
            vGEARs,
            vSKILLs,
            vCOSTUMEs,
            vANCIENTs,
            m_vDATA.a_lExp,
            m_vDATA.a_strNickName,
            strGuildName,
            iGuildSymbol,
            eGearSet,
            m_vDATA.a_eClassType,
            KQ_MenuStyle.HallOfHonor,
            bShowAction: true,
            vTown.a_vSculptureExplanCTRL?.Owner
        );
    }

    private void ResetClassIcon(string? strIcon)
    {
        m_vClassIcon.Owner.SetActive(!string.IsNullOrEmpty(strIcon));
        m_vClassIcon.SpriteName = strIcon ?? "";
    }

    private void ResetInfoLabel(KQ_HallOfHonorData vDATA)
    {
        ResetFormatKEY(m_vLevelLabel, "text_key_ui_format_level", vDATA.a_iLevel);
        ResetFormatKEY(m_vNameLabel, PlainFormatKey, vDATA.a_strNickName);
        ResetFormatKEY(m_vTimeLabel, PlainFormatKey, WordReign(vDATA.a_iSecond));
    }
}
