namespace Orvane.Game;

public enum KQ_BattleInfo
{
    kq_daydungeon,
    kq_tower_of_kaya,
    kq_raid,
    kq_battlefield,
    kq_suppression,
    count,
}

public enum KQ_BattleInfoList
{
    kq_Battleway,
    kq_statbonus,
}

/// <summary>Help window that explains each kind of battle, and the stat bonuses that apply in all of them.</summary>
public class KQ_BattleInfoCtrl : KQ_SimpleComp
{
    /// <summary>Indexed by <see cref="KQ_BattleInfo"/>.</summary>
    [TextKey]
    private static readonly IReadOnlyList<string> m_strBattleInfoExplainKey =
    [
        "text_key_day_dungeon_battleinfo_explain1",
        "text_key_day_dungeon_battleinfo_explain2",
        "text_key_day_dungeon_battleinfo_explain3",
        "text_key_day_dungeon_battleinfo_explain4",
        "text_key_day_dungeon_battleinfo_explain5",
    ];

    /// <summary>Buttons that choose the kind of battle, indexed by <see cref="KQ_BattleInfo"/>.</summary>
    public Button[] m_vCategories = [];

    /// <summary>Tabs, indexed by <see cref="KQ_BattleInfoList"/>.</summary>
    public Button[] m_vMenus = [];

    [Needed]
    public Label? m_vExplainLabel;

    private KQ_BattleInfo m_iCurrentCategory;
    private KQ_BattleInfoList m_iCurrentMenu;

    public void SelectDayDungeonDisable() => UpdateCategory(KQ_BattleInfo.kq_daydungeon);

    public void SelectTowerOfKayaDisable() => UpdateCategory(KQ_BattleInfo.kq_tower_of_kaya);

    public void SelectRaidDisable() => UpdateCategory(KQ_BattleInfo.kq_raid);

    public void SelectBattleFieldDisable() => UpdateCategory(KQ_BattleInfo.kq_battlefield);

    public void SelectSuppressionDisable() => UpdateCategory(KQ_BattleInfo.kq_suppression);

    public void SelectBattleWay() => UpdateMenu(KQ_BattleInfoList.kq_Battleway);

    public void SelectStatBonus() => UpdateMenu(KQ_BattleInfoList.kq_statbonus);

    public void UpdateCategory(KQ_BattleInfo eCategory)
    {
        m_iCurrentCategory = eCategory;
        UpdateExplain();
    }

    public void UpdateMenu(KQ_BattleInfoList eMenu)
    {
        m_iCurrentMenu = eMenu;
        UpdateExplain();
    }

    /// <summary>
    /// Shows the text of the selected menu, and marks the selected menu and category. Only the first menu has a text
    /// for each category.
    /// </summary>
    public void UpdateExplain()
    {
        string strTextKey =
            m_iCurrentMenu == KQ_BattleInfoList.kq_Battleway
                ? m_strBattleInfoExplainKey[(int)m_iCurrentCategory]
                : "text_key_day_dungeon_statebonus_explain1";
        ResetFormatKEY(m_vExplainLabel, strTextKey);

        for (int i = 0; i < m_vCategories.Length; i++)
            m_vCategories[i].Chosen = i == (int)m_iCurrentCategory;

        for (int i = 0; i < m_vMenus.Length; i++)
            m_vMenus[i].Chosen = i == (int)m_iCurrentMenu;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        UpdateExplain();
    }
}
