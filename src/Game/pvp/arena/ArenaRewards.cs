namespace Orvane.Game;

/// <summary>How leagues and their rewards are shown, wherever that is.</summary>
public static class ArenaLeagues
{
    private const long MostFameInFull = 999_999;

    [TextKey]
    private static readonly IReadOnlyList<string> m_vTierNameKEYs =
    [
        "text_key_tier_bronze",
        "text_key_tier_silver",
        "text_key_tier_gold",
        "text_key_tier_diamond",
        "text_key_tier_platinum",
        "text_key_tier_legend",
        "text_key_tier_master",
    ];

    /// <summary>None for what is no league.</summary>
    public static string? NameKeyOf(KQ_ArenaLeagueType eLeague) => m_vTierNameKEYs.ElementAtOrDefault((int)eLeague);

    public static string IconOf(KQ_1vs1ArenaRewardData? vReward) =>
        vReward?.Resource == KQ_ResourceType.odin ? "icon_odin" : "icon_gold";

    public static void Show(KQ_ArenaLeagueType eLeague, Sprite vEmblem, Label vName)
    {
        var strKEY = NameKeyOf(eLeague);
        vEmblem.Owner.SetActive(strKEY != null);
        vEmblem.SpriteName = strKEY?["text_key_".Length..] ?? vEmblem.SpriteName;
        vName.SetFormat(strKEY ?? "text_key_ui_format_val", "");
    }

    public static void ShowFame(Label vLabel, long lHeld, long lGained) =>
        vLabel.SetFormat(
            lHeld <= MostFameInFull ? "text_key_ui_format_wealth" : "text_key_format_damge_unit",
            (lHeld + lGained) / (lHeld <= MostFameInFull ? 1 : 1000)
        );
}

/// <summary>The seven leagues, and the ten weekly rewards of the chosen one.</summary>
public class ArenaRewardTable : KQ_SimpleComp
{
    /// <summary>By league.</summary>
    [Needed]
    public Button[] m_vLeagues = [];

    [Needed]
    public ListView m_vRows = null!;

    [Needed]
    public CountdownLabel m_vRemainTime = null!;

    private const int Grades = 10;

    public void ArenaLeagueSelect(KQ_IndexCtrl vButton) => ResetBasicRewards((KQ_ArenaLeagueType)vButton.a_iIndex);

    /// <summary>False, and nothing changes, unless the league has its ten rows.</summary>
    public bool ResetBasicRewards(KQ_ArenaLeagueType eLeague)
    {
        if (KQ_1vs1ArenaRewardData.GetDATA(eLeague) is not { Length: Grades } vRewards)
            return false;

        foreach (var (iLeague, vButton) in m_vLeagues.Index())
            vButton.Chosen = iLeague == (int)eLeague;

        m_vRows.Show(vRewards, (ArenaRewardRow vRow, KQ_1vs1ArenaRewardData vReward) => vRow.Show(vReward));
        return true;
    }
}

/// <summary>What one place of a league is paid.</summary>
public class ArenaRewardRow : KQ_SimpleComp
{
    [Needed]
    public Label m_vPlace = null!,
        m_vName = null!,
        m_vValue = null!;

    [Needed]
    public Sprite m_vIcon = null!;

    /// <summary>Shown where the hero stands.</summary>
    [Needed]
    public SceneObject m_vOwnMark = null!;

    public void Show(KQ_1vs1ArenaRewardData vReward)
    {
        var vHero = Account.GetCharacterDB();
        m_vPlace.SetFormat(
            vReward.a_btGrade switch
            {
                1 => "text_key_arena_place_1",
                2 => "text_key_arena_place_2",
                3 => "text_key_arena_place_3",
                < 10 => "text_key_arena_place",
                _ => "text_key_arena_place_last",
            },
            vReward.a_btGrade
        );
        m_vName.SetFormat(vReward.Resource == KQ_ResourceType.odin ? "text_key_ui_odin" : "text_key_ui_gold");
        m_vIcon.SpriteName = ArenaLeagues.IconOf(vReward);
        ResetWealth(m_vValue, vReward.Amount);
        m_vOwnMark.SetActive(
            vHero?.a_eArenaleague == vReward.a_eLeagueType && (byte)vHero.a_eArenaRewardGrade == vReward.a_btGrade
        );
    }
}

/// <summary>The weekly rewards by themselves.</summary>
public class KQ_ArenaRewardCtrl : KQ_SimpleComp
{
    [Needed]
    public ArenaRewardTable m_vTable = null!;

    [NotContent]
    public float a_fRewardRemainTime { get; set; }

    public void ResetWeeklyRewardCtrl(KQ_ArenaLeagueType eLeague)
    {
        m_vTable.m_vRemainTime.RunFor(a_fRewardRemainTime);
        m_vTable.ResetBasicRewards(eLeague);
    }

    public void OnClickClose() => KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyUI(Owner);
}

/// <summary>What the arena and the melee pay, a tab each.</summary>
public partial class KQ_ArenaRewardInfoCtrl : KQ_SimpleComp
{
    public enum KQ_TabType
    {
        arena,
        melee,
        count,
    }

    /// <summary>By <see cref="KQ_TabType"/>.</summary>
    [Needed]
    public SceneObject[] m_vRewardRoots = [];

    [Needed]
    public Button[] m_vSelectTabMark = [];

    [Needed]
    public ArenaRewardTable m_vTable = null!;

    private KQ_ArenaLeagueType m_vMyArenaLeagueType = KQ_ArenaLeagueType.Count;

    public void InitCTRL(KQ_ArenaLeagueType eLeague, float fRemainTime, int iTab)
    {
        m_vMyArenaLeagueType = eLeague < KQ_ArenaLeagueType.Count ? eLeague : KQ_ArenaLeagueType.Bronze;
        InitTab((KQ_TabType)iTab);
        InitMeleeInfo();
        ResetCTRL((KQ_TabType)iTab, m_vMyArenaLeagueType);
        ArenaRewardRemainTime(fRemainTime);
    }

    public void InitTab(KQ_TabType eTab)
    {
        foreach (var (iTab, vRoot) in m_vRewardRoots.Index())
            vRoot.SetActive(m_vSelectTabMark[iTab].Chosen = iTab == (int)eTab);
    }

    public void ResetCTRL(KQ_TabType eTab, KQ_ArenaLeagueType eLeague)
    {
        if (eTab == KQ_TabType.melee)
            MeleeInfo(eLeague);
        else if (eTab != KQ_TabType.arena || !ArenaInfo(eLeague))
            OnClose();
    }

    public bool ArenaInfo(KQ_ArenaLeagueType eLeague) => m_vTable.ResetBasicRewards(eLeague);

    public void ArenaRewardRemainTime(float fSeconds) => m_vTable.m_vRemainTime.RunFor(fSeconds);

    public void OnTab(KQ_IndexCtrl vButton)
    {
        if (m_vRewardRoots.ElementAtOrDefault(vButton.a_iIndex).OrNull() is not { Active: false })
            return;

        InitTab((KQ_TabType)vButton.a_iIndex);
        ResetCTRL((KQ_TabType)vButton.a_iIndex, m_vMyArenaLeagueType);
    }

    public void OnClose() => KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyUI(Owner);
}
