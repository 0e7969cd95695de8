using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_HallOfHonorCategoryType;

namespace Orvane.Game;

public enum KQ_HallOfHonorCategoryType : byte
{
    /// <summary>All of a hero's reigns together.</summary>
    accumulate,

    /// <summary>His longest one.</summary>
    duration,
    count,
}

/// <summary>A hero's place among those who have been champion.</summary>
public sealed class KQ_HallOfHonorData
{
    private KQ_CharacterDB? m_vCharDB;

    public int a_iRanking { get; private set; }
    public long a_lAccNo { get; private set; }
    public long a_lCharNo { get; private set; }
    public string a_strNickName { get; private set; } = "";
    public KQ_ClassType a_eClassType { get; private set; }
    public string a_strGameDB { get; private set; } = "";
    public int a_iSecond { get; private set; }

    public int a_iLevel => m_vCharDB?.a_iLevel ?? 1;
    public long a_lExp => m_vCharDB?.a_lEXP ?? 1;
    public string? a_strIconName => m_vCharDB?.a_strUIIcon;

    public void FromJSON(JsonNode? vRow, KQ_HallOfHonorCategoryType eType)
    {
        if (vRow == null || eType >= count)
            return;

        a_iRanking = KQ_JSONCtrl.GetINT(vRow, eType == accumulate ? "RankS" : "RankC");
        a_iSecond = KQ_JSONCtrl.GetINT(vRow, eType == accumulate ? "SumSecond" : "ConSecond");
        (a_lAccNo, a_lCharNo) = (KQ_JSONCtrl.GetLONG(vRow, "AccNo"), KQ_JSONCtrl.GetLONG(vRow, "CharNo"));
        (a_strNickName, a_strGameDB) = (
            KQ_JSONCtrl.Get(vRow, "NickName", ""),
            $"{KQ_JSONCtrl.GetBYTE(vRow, "GameDB")}"
        );
        a_eClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vRow, "Class");
        if (KQ_ClassData.GetClassData(a_eClassType) is not { } vClass)
            return;

        m_vCharDB = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass);
        m_vCharDB.a_lEXP = KQ_JSONCtrl.GetLONG(vRow, "EXP");
        m_vCharDB.UpdateSTATs();
    }

    public void JsonToMyData(JsonNode? vRow, KQ_HallOfHonorCategoryType eType)
    {
        (a_strNickName, m_vCharDB) = (Account.a_strNickName, Account.GetCharacterDB());
        if (vRow == null || eType >= count)
            return;

        a_iRanking = KQ_JSONCtrl.GetINT(vRow, eType == accumulate ? "My RankS" : "My RankC");
        a_iSecond = KQ_JSONCtrl.GetINT(vRow, eType == accumulate ? "SumSec" : "ConSec");
    }
}

/// <summary>The champions of all time, in two lists.</summary>
public class KQ_HallOfHonorCtrl : KQ_SimpleComp
{
    private static readonly string[] m_strCategoryKEYs =
    [
        "text_key_ui_hall_of_honor_category001",
        "text_key_ui_hall_of_honor_category002",
    ];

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

    [Needed]
    public KQ_HallOfHonorItemCtrl m_vMyInfo = null!;

    // What was asked for last, and what is shown until that has come. The answer does not say which of the two lists it
    // is.
    private KQ_HallOfHonorCategoryType m_eCurrCategory,
        m_eShown = count;

    public void ResetCTRL() => Show(accumulate);

    /// <summary>Of two categories, the one before is also the next.</summary>
    public void DoCategoryChange() => Show(m_eShown == accumulate ? duration : accumulate);

    public void DoRequestHallOfHonorList() =>
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.StartWithInputLocked(
                Account.DoAPI_LOAD_HALL_OF_HONOR(
                    m_eCurrCategory,
                    CreateEventDelegate(this, nameof(OnHallOfHonorListResponse))
                )
            );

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

    private void Show(KQ_HallOfHonorCategoryType eCategory)
    {
        m_eCurrCategory = eCategory;
        DoRequestHallOfHonorList();
    }
}

public class KQ_HallOfHonorItemCtrl : KQ_SimpleComp
{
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

    public static string WordReign(int iSeconds) =>
        iSeconds > 0
            ? TextFormatter.FullSpan(TimeSpan.FromSeconds(iSeconds))
            : Localization.Get("text_key_ui_hall_of_honor_unregistered");

    public void ResetCTRL(KQ_HallOfHonorCategoryType eCategory, KQ_HallOfHonorData vDATA)
    {
        m_vDATA = vDATA;
        ResetLocalizeKEY(m_vRankInfoByCategory, m_strRankInfoByCategoryKEYs.ElementAtOrDefault((int)eCategory));
        m_vRank.Show(vDATA.a_iRanking);
        ResetClassIcon(vDATA.a_strIconName);
        ResetInfoLabel(vDATA);
    }

    public void OnDetailInfo()
    {
        if (
            m_vDATA is not { a_lCharNo: not 0 } vWho
            || vWho.a_lAccNo == Account.a_lSerialNO
            || vWho.a_lCharNo == Account.GetCharacterDB()?.a_lSerialNO
        )
        {
            return;
        }

        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.StartWithInputLocked(
                Account.DoAPI_HALL_OF_HONOR_DETAILINFO(
                    vWho.a_strGameDB,
                    vWho.a_lCharNo,
                    CreateEventDelegate(this, nameof(OnDetailResponse))
                )
            );
    }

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
        if (m_vDATA is not { } vWho || KQ_UIBase.a_vCurrentUI.OrNull() is not KQ_SquareUI vTown)
            return;

        vTown.ShowUserInfo(
            vGEARs,
            vSKILLs,
            vCOSTUMEs,
            vANCIENTs,
            vWho.a_lExp,
            vWho.a_strNickName,
            strGuildName,
            iGuildSymbol,
            eGearSet,
            vWho.a_eClassType,
            KQ_MenuStyle.HallOfHonor,
            true,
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
