using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that views keep the player's choices when the account is loaded again after a change has failed.
/// </summary>
public sealed class ViewReloadScenarios(SharedHeroes heroes) : IClassFixture<SharedHeroes>
{
    /// <summary>
    /// The choices to make in each view: the buttons to tap that are neither tabs nor rows, and the button, if any,
    /// that then requests a change.
    /// </summary>
    private static readonly Dictionary<string, (string[] Choices, string? Button)> Deeds = new()
    {
        ["ui_scene_stage"] = (["prevChapter"], null),
        ["ui_scene_item_atlas"] = (["nextClass", "nextSet"], null),
        ["rankings"] = (["nextCategory"], null),
        [ViewUpdateScenarios.StageWindow] = (["attack/slot", "goldBoost/slot"], "start"),
        ["ui_scene_skill"] = (["activeTab", "airborne/second", "stat3/button"], "raiseGold/button"),
        ["ui_scene_ancientforce"] = (["Resource_register", "tribute0/more"], "feed/button"),
        ["ui_scene_costume"] = (["ownedTab", "costumes/ground"], "protect"),
        ["ui_scene_inventory"] = (["armorTab", "ui_item_small"], "chosenItem/protect"),
        ["daily dungeon"] = (["dailyElements", "ice", "dailyRate", "rate3", "normal"], "dailyStart"),
        ["tower"] = (["current"], "climb/button"),
        ["membersTab"] = (["guildSkills"], "raiseArmor"),
    };

    /// <summary>The first button of a confirmation popup, whatever its caption is.</summary>
    private const string Agree = "confirm";

    /// <summary>
    /// Parts of the screen that may differ: a reload updates the mission counters, and picks a new task for a stage
    /// that has not been started yet.
    /// </summary>
    private static readonly string[] Counting = ["/missionsNew ", "/popup_mission/", "/explore/"];

    private static readonly HashSet<string> Changes =
    [
        .. StepTable
            .Rows.Where(row => row is { Route: StepRoute.Update, Changes: true })
            .Select(row => CallTable.NameOf(row.Call))
            .Except([CallTable.NameOf(kq_commit_update_mission), CallTable.NameOf(kq_save_mercenary_point)]),
    ];

    private readonly HashSet<SceneObject> settled = [];
    private readonly List<string> asked = [];
    private Player player = null!;
    private WebTransport send = null!;
    private bool asksFirst,
        isCutOff;

    public static TheoryData<string> Views => ViewUpdateScenarios.Views;

    [Theory]
    [MemberData(nameof(Views))]
    public void Selections_survive_an_account_reload_and_their_buttons_still_do_the_same(string view) =>
        heroes.Lend(ViewUpdateScenarios.NeedsGuild(view), (scenario, shared) =>
        {
            player = shared;
            Record(scenario.Lockstep);
            LoseWhatIsChosen(view);
            player.Ask(() => Web.Transport = send);
        });

    private void LoseWhatIsChosen(string view)
    {
        // The first reload updates the missions of a veteran, so it happens before the comparison.
        LoseAChange();
        ViewUpdateScenarios.Open(player, view);
        while (NextChoice(view) is { } other)
        {
            player.Tap(other);
            player.Idle();
        }

        var (choices, button) = Deeds.GetValueOrDefault(view, ([], null));
        foreach (string choice in choices)
        {
            player.WaitAndTap(choice);
            player.Idle();
        }

        var before = Look();
        string wanted = LoseAChange(button);
        var after = Look();
        Assert.Equal(before.Choices, after.Choices);
        string difference = string.Join(
            '\n',
            before.Differences(after).Split('\n').Where(line => !Array.Exists(Counting, line.Contains))
        );
        Assert.True(difference == "", difference);
        if (asksFirst)
        {
            player.WaitAndTap(button!);
            player.WaitFor(() => player.CanTap(Agree));
            player.Run(player.Account.Load(null));
            player.Step(2);
            Assert.Null(player.Find("popup_msgbox"));
        }

        Assert.Equal(wanted, LoseAChange(button));
    }

    /// <summary>
    /// Returns the last tab, row or similar choice of a group in which another one is selected. Each choice may reveal
    /// more choices.
    /// </summary>
    private SceneObject? NextChoice(string view) =>
        player.Ask(() =>
            Ui
                .Current.Canvas.Uncovered()
                .Select(touchable => touchable.Area.Owner)
                .Where(owner =>
                    Ui.Current.Reaches(owner)
                    && owner.Get<Button>()?.Usable == true
                    && !owner.FindAbove<KQ_TopMenuCtrl>().Exists()
                )
                .GroupBy(owner => (owner.Parent!, owner.Get<Button>()!.Style, owner.Get<Widget>()!.Size))
                .Where(alike =>
                    alike.Any(owner => owner.Get<Button>()!.Chosen)
                    && !alike.Last().Get<Button>()!.Chosen
                    && !alike.Any(owner => owner.Name == view)
                    && settled.Add(alike.Key.Item1)
                )
                .Select(alike => alike.Last())
                .FirstOrDefault()
        );

    /// <summary>Records all changes from now on. While the player is cut off, no change reaches the service.</summary>
    private void Record(Lockstep lockstep)
    {
        lockstep.Fate = (_, call) => isCutOff && Changes.Contains(call) ? Mishap.Refused : Mishap.None;
        player.Ask(() =>
        {
            send = Web.Transport;
            return Web.Transport = (transfer, abort) =>
            {
                if (Changes.Contains(Path.GetFileNameWithoutExtension(transfer.Address.Split('?')[0])))
                    asked.Add(transfer.Address);
                return send(transfer, abort);
            };
        });
    }

    /// <summary>
    /// Presses the button, confirms its price, and returns the first change that it requests. Without a button, the
    /// change has nothing to do with the view.
    /// </summary>
    private string Press(string? button)
    {
        asked.Clear();
        isCutOff = true;
        if (button == null)
            player.Account.Start(player.Account.DoAPI_INVEN_LEVELUP(null));
        else
            player.WaitAndTap(button);
        player.WaitFor(() => asked.Count > 0 || player.CanTap(Agree));
        asksFirst = asked.Count == 0;
        if (asksFirst)
            player.Tap(Agree);
        player.WaitFor(() => asked.Count > 0);
        return asked[0];
    }

    /// <summary>
    /// Makes a change fail, lets the player ignore the error and load the account again, and returns the change.
    /// </summary>
    private string LoseAChange(string? button = null)
    {
        string ignore = Localization.Get("text_key_ui_ignore");
        string change = Press(button);
        player.WaitFor(() => player.CanTap(ignore) || !player.Account.a_bDBSync);
        if (player.CanTap(ignore))
            player.Tap(ignore);
        player.WaitFor(() => !player.Account.m_bAPIProcess);
        isCutOff = false;
        player.LoadAgain();
        return change;
    }

    private ScreenState Look()
    {
        player.Feed.Move(Vector2.Zero);
        return ScreenState.Of(player);
    }
}
