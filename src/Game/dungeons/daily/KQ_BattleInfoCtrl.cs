namespace Orvane.Game;

public enum KQ_BattleInfo { kq_daydungeon, kq_tower_of_kaya, kq_raid, kq_battlefield, kq_suppression, count }

public enum KQ_BattleInfoList { kq_Battleway, kq_statbonus }

/// <summary>Explains how each kind of battle is fought, and what strengthens a hero in all of them.</summary>
public class KQ_BattleInfoCtrl : KQ_SimpleComp
{
    [TextKey]
    private static readonly IReadOnlyList<string> m_strBattleInfoExplainKey =
    [
        "text_key_day_dungeon_battleinfo_explain1", "text_key_day_dungeon_battleinfo_explain2", "text_key_day_dungeon_battleinfo_explain3",
        "text_key_day_dungeon_battleinfo_explain4", "text_key_day_dungeon_battleinfo_explain5",
    ];

    /// <summary>By <see cref="KQ_BattleInfo"/>.</summary>
    public Button[] m_vCategories = [];
    /// <summary>By <see cref="KQ_BattleInfoList"/>.</summary>
    public Button[] m_vMenus = [];
    [Needed] public Label? m_vExplainLabel;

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

    public void UpdateExplain()
    {
        ResetFormatKEY(m_vExplainLabel, m_iCurrentMenu == KQ_BattleInfoList.kq_Battleway
            ? m_strBattleInfoExplainKey[(int)m_iCurrentCategory]
            : "text_key_day_dungeon_statebonus_explain1");
        foreach (var (i, vTab) in m_vCategories.Index())
            vTab.Chosen = i == (int)m_iCurrentCategory;
        foreach (var (i, vTab) in m_vMenus.Index())
            vTab.Chosen = i == (int)m_iCurrentMenu;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        UpdateExplain();
    }
}
