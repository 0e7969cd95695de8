namespace Orvane.Game;

/// <summary>Shows arena leagues and their rewards in all menus.</summary>
public static class ArenaLeagues
{
    /// <summary>Above this amount, fame is shown in thousands.</summary>
    private const long MaxExactFame = 999_999;

    /// <summary>
    /// Names by <see cref="KQ_ArenaLeagueType"/>. The name of a league's picture is the end of its key.
    /// </summary>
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

    /// <summary>Returns the text key of a league's name, or null for a value that is no league.</summary>
    public static string? NameKeyOf(KQ_ArenaLeagueType eLeague) => m_vTierNameKEYs.ElementAtOrDefault((int)eLeague);

    public static string IconOf(KQ_1vs1ArenaRewardData? vReward) =>
        vReward?.Resource == KQ_ResourceType.odin ? "icon_odin" : "icon_gold";

    /// <summary>Shows the emblem and name of a league. Without a league, both are empty.</summary>
    public static void Show(KQ_ArenaLeagueType eLeague, Sprite vEmblem, Label vName)
    {
        string? strNameKey = NameKeyOf(eLeague);
        vEmblem.Owner.SetActive(strNameKey != null);
        if (strNameKey == null)
        {
            vName.Text = "";
            return;
        }

        vEmblem.SpriteName = EmblemOf(strNameKey);
        vName.SetFormat(strNameKey);
    }

    /// <summary>Returns the name of a league's picture: the text key of its name without the prefix.</summary>
    private static string EmblemOf(string strNameKey) => strNameKey["text_key_".Length..];

    /// <summary>Shows the player's fame, including what a match has just brought.</summary>
    /// <param name="lBefore">The fame before the match.</param>
    public static void ShowFame(Label vLabel, long lBefore, long lGained)
    {
        long lFame = lBefore + lGained;
        if (lBefore <= MaxExactFame)
            vLabel.SetFormat("text_key_ui_format_wealth", lFame);
        else
            vLabel.SetFormat("text_key_format_damge_unit", lFame / 1000);
    }
}

/// <summary>Table with the weekly rewards of an arena league, and a button for each of the seven leagues.</summary>
public class ArenaRewardTable : KQ_SimpleComp
{
    /// <summary>Buttons, by <see cref="KQ_ArenaLeagueType"/>.</summary>
    [Needed]
    public Button[] m_vLeagues = [];

    [Needed]
    public ListView m_vRows = null!;

    [Needed]
    public CountdownLabel m_vRemainTime = null!;

    /// <summary>Number of reward grades in a league.</summary>
    private const int GradeCount = 10;

    public void ArenaLeagueSelect(KQ_IndexCtrl vButton) => ResetBasicRewards((KQ_ArenaLeagueType)vButton.a_iIndex);

    /// <summary>
    /// Shows the rewards of a league. Returns false and changes nothing if the tables do not have all of them.
    /// </summary>
    public bool ResetBasicRewards(KQ_ArenaLeagueType eLeague)
    {
        var vRewards = KQ_1vs1ArenaRewardData.GetDATA(eLeague);
        if (vRewards == null || vRewards.Length != GradeCount)
            return false;

        foreach (var (iLeague, vButton) in m_vLeagues.Index())
            vButton.Chosen = iLeague == (int)eLeague;

        m_vRows.Show(vRewards, (ArenaRewardRow vRow, KQ_1vs1ArenaRewardData vReward) => vRow.Show(vReward));
        return true;
    }
}

/// <summary>Row with the weekly reward of a grade.</summary>
public class ArenaRewardRow : KQ_SimpleComp
{
    [Needed]
    public Label m_vPlace = null!,
        m_vName = null!,
        m_vValue = null!;

    [Needed]
    public Sprite m_vIcon = null!;

    /// <summary>Marks the grade that the player's hero has reached.</summary>
    [Needed]
    public SceneObject m_vOwnMark = null!;

    /// <summary>
    /// Shows a place in the league, which the table calls a grade, and its reward. The place of the player's hero is
    /// marked.
    /// </summary>
    public void Show(KQ_1vs1ArenaRewardData vReward)
    {
        m_vPlace.SetFormat(PlaceKeyOf(vReward.a_btGrade), vReward.a_btGrade);
        m_vName.SetFormat(vReward.Resource == KQ_ResourceType.odin ? "text_key_ui_odin" : "text_key_ui_gold");
        m_vIcon.SpriteName = ArenaLeagues.IconOf(vReward);
        ResetWealth(m_vValue, vReward.Amount);

        var vHero = Account.GetCharacterDB();
        bool bIsOwnPlace =
            vHero != null
            && vHero.a_eArenaleague == vReward.a_eLeagueType
            && (byte)vHero.a_eArenaRewardGrade == vReward.a_btGrade;
        m_vOwnMark.SetActive(bIsOwnPlace);
    }

    private static string PlaceKeyOf(byte btGrade) =>
        btGrade switch
        {
            1 => "text_key_arena_place_1",
            2 => "text_key_arena_place_2",
            3 => "text_key_arena_place_3",
            < 10 => "text_key_arena_place",
            _ => "text_key_arena_place_last",
        };
}

/// <summary>Popup with the weekly rewards of the arena.</summary>
public class KQ_ArenaRewardCtrl : KQ_SimpleComp
{
    [Needed]
    public ArenaRewardTable m_vTable = null!;

    /// <summary>Seconds until the weekly rewards are paid.</summary>
    [NotContent]
    public float a_fRewardRemainTime { get; set; }

    public void ResetWeeklyRewardCtrl(KQ_ArenaLeagueType eLeague)
    {
        m_vTable.m_vRemainTime.RunFor(a_fRewardRemainTime);
        m_vTable.ResetBasicRewards(eLeague);
    }

    public void OnClickClose() => KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyUI(Owner);
}

/// <summary>Popup with the rewards of the arena and of the melee, each on a tab.</summary>
public partial class KQ_ArenaRewardInfoCtrl : KQ_SimpleComp
{
    public enum KQ_TabType
    {
        arena,
        melee,
        count,
    }

    /// <summary>Contents of the tabs, by <see cref="KQ_TabType"/>.</summary>
    [Needed]
    public SceneObject[] m_vRewardRoots = [];

    /// <summary>Tabs, by <see cref="KQ_TabType"/>.</summary>
    [Needed]
    public Button[] m_vSelectTabMark = [];

    [Needed]
    public ArenaRewardTable m_vTable = null!;

    private KQ_ArenaLeagueType m_vMyArenaLeagueType = KQ_ArenaLeagueType.Count;

    /// <summary>Opens a tab with the rewards of the player's league.</summary>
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
        {
            bool bIsSelected = iTab == (int)eTab;
            m_vSelectTabMark[iTab].Chosen = bIsSelected;
            vRoot.SetActive(bIsSelected);
        }
    }

    /// <summary>Fills a tab with the rewards of a league. Closes the popup if the tables do not have them.</summary>
    public void ResetCTRL(KQ_TabType eTab, KQ_ArenaLeagueType eLeague)
    {
        if (eTab == KQ_TabType.melee)
        {
            MeleeInfo(eLeague);
            return;
        }

        bool bIsShown = eTab == KQ_TabType.arena && ArenaInfo(eLeague);
        if (!bIsShown)
            OnClose();
    }

    public bool ArenaInfo(KQ_ArenaLeagueType eLeague) => m_vTable.ResetBasicRewards(eLeague);

    public void ArenaRewardRemainTime(float fSeconds) => m_vTable.m_vRemainTime.RunFor(fSeconds);

    /// <summary>Selects a tab, unless it is already selected.</summary>
    public void OnTab(KQ_IndexCtrl vButton)
    {
        var vRoot = m_vRewardRoots.ElementAtOrDefault(vButton.a_iIndex).OrNull();
        if (vRoot == null || vRoot.Active)
            return;

        InitTab((KQ_TabType)vButton.a_iIndex);
        ResetCTRL((KQ_TabType)vButton.a_iIndex, m_vMyArenaLeagueType);
    }

    public void OnClose() => KQ_UIBase.a_vCurrentUI.OrNull()?.DestroyUI(Owner);
}
