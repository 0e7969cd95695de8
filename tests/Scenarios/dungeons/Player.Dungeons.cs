namespace Orvane.Scenarios;

public partial class Player
{
    /// <summary>Presses a button in the town, and waits for the window that it opens.</summary>
    public Player OpenContent(string button, string window)
    {
        WaitAndTap(button);
        WaitFor(() => Find(window) != null, 3000);
        Wait(0.5f);
        return this;
    }

    /// <summary>Closes the help page that a menu opens on the first visit.</summary>
    public Player CloseHelp(string page)
    {
        string name = Ask(() => PageAddress.NameOf(PageAddress.Resolve($"{PageAddress.OwnFolder}en/{page}")!));
        WaitFor(() => Find("popup_inapp_webview") != null && TextOf("popup_inapp_webview/title") == name);
        Wait(0.3f);
        Picture(page.Replace(".html", ""));
        Back();
        Wait(0.5f);
        return this;
    }

    /// <summary>Enters the hall where players wait for a live raid.</summary>
    public Player GatherForRaid(bool inviteOnly = false)
    {
        OpenContent("raid", "popup_raid_select");
        if (inviteOnly)
            Tap("inviteOnly");
        Tap("liveRaid");
        RunTo(KQ_Constant.m_strSceneRTRaid).WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady());
        Wait(0.5f);
        return this;
    }

    /// <summary>
    /// Runs an action that leads into a new stage with this ID, and returns at the first playable frame.
    /// </summary>
    public Player Enters(int stageId, Action press)
    {
        var before = Ask(() => KQ_UIBase.a_vCurrentUI);
        press();
        WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage && stage != before,
            FramesToAScene
        );
        Assert.Equal(stageId, Stage.a_vStageDB!.a_vStageData!.a_iID);
        return this;
    }

    public Player Win(float seconds = 400)
    {
        Assert.Equal(KQ_StageResult.Perfect, Fight(seconds: seconds).Stage.a_vResultUI!.a_eResult);
        Wait(1.5f);
        return this;
    }

    /// <summary>Waits for a message box with this text, and presses its default button.</summary>
    public void Agree(string text)
    {
        WaitForText(text);
        Wait(0.4f);
        Press(Key.Enter);
        Wait(0.3f);
    }
}
