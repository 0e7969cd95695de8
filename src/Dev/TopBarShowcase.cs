namespace Orvane.Dev;

/// <summary>The developers' scene "dev_top_bar": the bar in every style, eight at a time.</summary>
public sealed class TopBarShowcase : KQ_UIBase
{
    private const int StylesOfPage = 8;

    /// <summary>Holds one bar for each style of the page.</summary>
    [Needed] public Grid m_vBars = null!;

    /// <summary>A frame with a bar in it.</summary>
    [Needed] public SceneObject m_vFrame = null!;

    public void ShowPage(int iPage)
    {
        DestroyGridChild(m_vBars);
        foreach (var eStyle in Enum.GetValues<KQ_MenuStyle>().Skip(iPage * StylesOfPage).Take(StylesOfPage))
        {
            var vFrame = m_vFrame.Clone(m_vBars.Owner);
            vFrame.Find<KQ_TopMenuCtrl>(alsoInactive: true)!.a_eMenuType = eStyle;
            vFrame.SetActive(true);
        }
    }

    public void ShowPlaces() => AddPopup<KQ_ContentsMovePopupCtrl>(KQ_Constant.m_strContentsMovePopupUI).OrNone()?.Activate();

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        SampleGame.Begin();
        SampleGame.Account.SetServerDateNow(Time.DeviceNow);
        (SampleGame.Account.a_strNickName, SampleGame.Account.a_lGold, SampleGame.Account.a_lOdin) = ("Aldric", 986_420, 1240);
        for (var eKey = KQ_ResourceType.adv_point; eKey <= KQ_ResourceType.RealTimeRaid_key; eKey++)
            SampleGame.Account.ChargeResource(eKey);

        OnBattleSchedule([18001, 75600, 18000], [900, 1800, 900]);
        ShowPage(0);
    }
}
