namespace Orvane.Game;

/// <summary>Menu of the arena's NPC in the town. It also leads to the melee.</summary>
public partial class KQ_ArenaPrepareSubCtrl : ArenaMenu
{
    [AssetName(typeof(SceneObject))]
    private const string RewardPopup = "Prefabs/UI/Common/popup_arena_reward_info";

    /// <summary>The town's menu, even if it is hidden. Null on any other screen.</summary>
    public static KQ_ArenaPrepareSubCtrl? Current =>
        Town?.GetPopupMenu(KQ_NpcPrepareMenu.Arena).OrNull()?.Get<KQ_ArenaPrepareSubCtrl>();

    /// <summary>The popup with the rewards, or null if it is closed.</summary>
    public KQ_ArenaRewardInfoCtrl? a_vArenaRewardInfoCtrl
    {
        get => field.OrNull();
        private set;
    }

    public override void InitRequestArenaDATA(KQ_CharacterCtrl? vMainChar, Callback? onClose)
    {
        base.InitRequestArenaDATA(vMainChar, onClose);
        ResetMeleeButon(KQ_AccountCtrl.a_eFreeFightStatus);
    }

    public override void Redraw()
    {
        base.Redraw();
        ResetMeleeButon(KQ_AccountCtrl.a_eFreeFightStatus);
    }

    /// <summary>Opens a popup with two tabs: the rewards of the arena, and those of the melee.</summary>
    /// <param name="vButton">The button that was clicked. Its index is the tab that is shown first.</param>
    public void OnWeeklyRewarLook(KQ_IndexCtrl vButton)
    {
        CloseRewardInfo();
        var vPopup = Town?.AddPopup<KQ_ArenaRewardInfoCtrl>(RewardPopup).OrNull();
        a_vArenaRewardInfoCtrl = vPopup;

        // OnClose closes this popup before the menu.
        m_vRequestMsgUI = vPopup?.Owner;
        if (Hero is { } vHero)
            vPopup?.InitCTRL(vHero.a_eArenaleague, vHero.a_fArenaRewardRemainTime, vButton.a_iIndex);
    }

    public void CloseRewardInfo()
    {
        CurrentScreen?.DestroyUI(a_vArenaRewardInfoCtrl.OrNull()?.Owner);
        a_vArenaRewardInfoCtrl = null;
    }

    /// <summary>Closes the melee's schedule or, if it is not open, this menu.</summary>
    public override void OnClose()
    {
        var vSchedule = m_vMeleeSchedule.OrNull();
        if (vSchedule != null && !vSchedule.IsPendingDestroy)
            CurrentScreen?.DestroyUI(vSchedule);
        else
            base.OnClose();

        m_vMeleeSchedule = null;
    }

    protected override void ResetReward(long lAmount) =>
        m_vRewardValue.SetFormat(AmountFormatKey, new LocalizedText("text_key_ui_format_wealth", lAmount));
}

/// <summary>
/// Arena menu without the melee, with the time until the weekly reward in its place. No part of the game opens it.
/// </summary>
public class KQ_ArenaPrepareCtrl : ArenaMenu
{
    [Needed]
    public Label m_vFame = null!;

    [Needed]
    public CountdownLabel m_vRewardRemainTime = null!;

    [Needed]
    public ProgressBar m_vWeeklyRewardGauge = null!;

    [Needed]
    public SceneObject m_vWeeklyRewardEffect = null!;

    [Needed]
    public Button m_vWeeklyRewardCollider = null!;

    [AssetName(typeof(SceneObject))]
    private const string RewardPopup = "Prefabs/UI/Common/popup_arena_reward";
    private const float SecondsOfWeek = 7 * 24 * 3600;

    /// <summary>Seconds until the weekly reward.</summary>
    private static float SecondsLeft => Hero?.a_fArenaRewardRemainTime ?? 0;

    public override void ResetArenaPrepare()
    {
        base.ResetArenaPrepare();
        ResetFame();
        ResetRewardRemainTime();
        ResetWeeklyReward();
    }

    public void ResetFame() => ArenaLeagues.ShowFame(m_vFame, Account.GetResources(KQ_ResourceType.fame), lGained: 0);

    public void ResetRewardRemainTime() => m_vRewardRemainTime.RunFor(SecondsLeft);

    /// <summary>Shows how much of the week is over. At its end, the reward can no longer be looked at.</summary>
    public void ResetWeeklyReward()
    {
        m_vWeeklyRewardGauge.Value = Math.Clamp(1 - SecondsLeft / SecondsOfWeek, 0, 1);
        m_vWeeklyRewardEffect.SetActive(SecondsLeft <= 0);
        m_vWeeklyRewardCollider.Usable = SecondsLeft > 0;
    }

    /// <summary>Opens the popup with the weekly rewards of the hero's arena league.</summary>
    public void OnWeeklyRewarLook()
    {
        var vHero = Hero;
        if (vHero == null)
            return;

        var vPopup = Town?.AddPopup<KQ_ArenaRewardCtrl>(RewardPopup).OrNull();
        if (vPopup == null)
            return;

        // OnClose closes this popup before the menu.
        m_vRequestMsgUI = vPopup.Owner;
        vPopup.a_fRewardRemainTime = SecondsLeft;
        vPopup.ResetWeeklyRewardCtrl(vHero.a_eArenaleague);
    }

    protected override void ResetReward(long lAmount) => ResetWealth(m_vRewardValue, lAmount);
}
