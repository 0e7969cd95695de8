namespace Orvane.Game;

/// <summary>The menu of the arena's keeper, which is also the door to the melee.</summary>
public partial class KQ_ArenaPrepareSubCtrl : ArenaMenu
{
    [AssetName(typeof(SceneObject))]
    private const string RewardPopup = "Prefabs/UI/Common/popup_arena_reward_info";

    /// <summary>The town's, shown or not; none on any other screen.</summary>
    public static KQ_ArenaPrepareSubCtrl? Current =>
        Town?.GetPopupMenu(KQ_NpcPrepareMenu.Arena).OrNull()?.Get<KQ_ArenaPrepareSubCtrl>();

    /// <summary>The popup of the rewards while it is open.</summary>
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

    /// <param name="vButton">Its index is the tab to open.</param>
    public void OnWeeklyRewarLook(KQ_IndexCtrl vButton)
    {
        CloseRewardInfo();
        a_vArenaRewardInfoCtrl = Town?.AddPopup<KQ_ArenaRewardInfoCtrl>(RewardPopup);
        m_vRequestMsgUI = a_vArenaRewardInfoCtrl.OrNull()?.Owner;
        if (Hero is { } vHero)
        {
            a_vArenaRewardInfoCtrl
                .OrNull()
                ?.InitCTRL(vHero.a_eArenaleague, vHero.a_fArenaRewardRemainTime, vButton.a_iIndex);
        }
    }

    public void CloseRewardInfo()
    {
        CurrentScreen?.DestroyUI(a_vArenaRewardInfoCtrl.OrNull()?.Owner);
        a_vArenaRewardInfoCtrl = null;
    }

    public override void OnClose()
    {
        if (m_vMeleeSchedule.OrNull() is { IsPendingDestroy: false } vSchedule)
            CurrentScreen?.DestroyUI(vSchedule);
        else
            base.OnClose();

        m_vMeleeSchedule = null;
    }

    protected override void ResetReward(long lAmount) =>
        m_vRewardValue.SetFormat(AmountFormatKey, new LocalizedText("text_key_ui_format_wealth", lAmount));
}

/// <summary>The arena's window without the melee, and with the week in its place. Nothing opens it.</summary>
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

    private static float SecondsLeft => Hero?.a_fArenaRewardRemainTime ?? 0;

    public override void ResetArenaPrepare()
    {
        base.ResetArenaPrepare();
        ResetFame();
        ResetRewardRemainTime();
        ResetWeeklyReward();
    }

    public void ResetFame() => ArenaLeagues.ShowFame(m_vFame, Account.GetResources(KQ_ResourceType.fame), 0);

    public void ResetRewardRemainTime() => m_vRewardRemainTime.RunFor(SecondsLeft);

    public void ResetWeeklyReward()
    {
        m_vWeeklyRewardGauge.Value = Math.Clamp(1 - SecondsLeft / SecondsOfWeek, 0, 1);
        m_vWeeklyRewardEffect.SetActive(SecondsLeft <= 0);
        m_vWeeklyRewardCollider.Usable = SecondsLeft > 0;
    }

    public void OnWeeklyRewarLook()
    {
        if (Hero is not { } vHero || Town?.AddPopup<KQ_ArenaRewardCtrl>(RewardPopup).OrNull() is not { } vPopup)
            return;

        (m_vRequestMsgUI, vPopup.a_fRewardRemainTime) = (vPopup.Owner, SecondsLeft);
        vPopup.ResetWeeklyRewardCtrl(vHero.a_eArenaleague);
    }

    protected override void ResetReward(long lAmount) => ResetWealth(m_vRewardValue, lAmount);
}
