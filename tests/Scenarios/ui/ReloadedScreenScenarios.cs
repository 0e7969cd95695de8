using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>A change goes unheard while something other than the default is chosen everywhere, and the account is loaded again.</summary>
public sealed class ReloadedScreenScenarios : IDisposable
{
    /// <summary>
    /// What a view does with what is chosen there: the taps that choose what is neither tab nor row, and the button that then asks
    /// for a change.
    /// </summary>
    private static readonly Dictionary<string, (string[] Choices, string Button)> Deeds = new()
    {
        [OpenScreenScenarios.StageWindow] = (["attack/slot", "goldBoost/slot"], "start"),
        ["ui_scene_skill"] = (["activeTab", "airborne/second", "stat3/button"], "raiseGold/button"),
        ["ui_scene_ancientforce"] = (["Resource_register", "tribute0/more"], "feed/button"),
        ["ui_scene_costume"] = (["ownedTab", "costumes/ground"], "protect"),
        ["ui_scene_inventory"] = (["armorTab", "ui_item_small"], "chosenItem/protect"),
        ["daily dungeon"] = (["dailyElements", "ice", "dailyRate", "rate3", "normal"], "dailyStart"),
        ["tower"] = (["current"], "climb/button"),
    };

    private static readonly HashSet<string> Changes =
    [
        .. StepTable.Rows.Where(row => row is { Route: StepRoute.Update, Changes: true }).Select(row => CallTable.NameOf(row.Call))
            .Except([CallTable.NameOf(kq_commit_update_mission), CallTable.NameOf(kq_save_mercenary_point)]),
    ];

    private readonly Scenario scenario = new(setup: new() { Timetable = true });
    private readonly HashSet<SceneObject> settled = [];
    private readonly List<string> asked = [];
    private Player player = null!;
    private bool asksFirst;

    public static TheoryData<string> Views => OpenScreenScenarios.Views;

    public void Dispose() => scenario.Dispose();

    [Theory]
    [MemberData(nameof(Views))]
    public void What_was_chosen_stays_chosen_and_its_button_does_the_same(string view)
    {
        player = scenario.StartHero(level: 40, prepare: (hero, ledger) =>
        {
            OpenScreenScenarios.Prepare(view, hero);
            ledger.Pay(KQ_ResourceType.ancient_bless, 10);
        });
        OpenScreenScenarios.Open(player, view);
        while (NextChoice(view) is { } other)
        {
            player.Tap(other);
            player.Idle();
        }

        if (!Deeds.TryGetValue(view, out var deed))
        {
            var chosen = Choices;
            player.LoseAnswer(scenario.Switches, kq_inven_levelup, () => player.Account.Start(player.Account.DoAPI_INVEN_LEVELUP(null)))
                .LoadAgain();
            Assert.Equal(chosen, Choices);
            return;
        }

        Array.ForEach(deed.Choices, choice => player.WaitAndTap(choice));
        player.Idle();
        var before = Choices;
        Record();
        string wanted = Press(deed.Button);
        GiveUp();
        player.LoadAgain();
        Assert.Equal(before, Choices);
        if (asksFirst)
        {
            player.WaitAndTap(deed.Button);
            player.WaitFor(() => player.CanTap(Ok));
            player.Run(player.Account.Load(null));
            player.Step(2);
            Assert.Null(player.Seek("popup_msgbox"));
        }

        Assert.Equal(wanted, Press(deed.Button));
    }

    private static string Ok => Localization.Get("text_key_ui_ok");

    private List<string> Choices => ScreenState.Glance(player).Choices;

    /// <summary>Of tabs, rows and the like the last one, if another is chosen. Each choice may offer further ones.</summary>
    private SceneObject? NextChoice(string view) => player.Ask(() => Ui.Current.Canvas.Uncovered()
        .Select(touchable => touchable.Area.Owner)
        .Where(owner => Ui.Current.Reaches(owner) && owner.Get<Button>()?.Usable == true && !owner.FindAbove<KQ_TopMenuCtrl>().Exists())
        .GroupBy(owner => (owner.Parent!, owner.Get<Button>()!.Style, owner.Get<Widget>()!.Size))
        .Where(alike => alike.Any(owner => owner.Get<Button>()!.Chosen) && !alike.Last().Get<Button>()!.Chosen
            && !alike.Any(owner => owner.Name == view) && settled.Add(alike.Key.Item1))
        .Select(alike => alike.Last()).FirstOrDefault());

    /// <summary>From now on changes are noted, and none of them reaches the service.</summary>
    private void Record()
    {
        scenario.Lockstep.Fate = (_, call) => Changes.Contains(call) ? Mishap.Refused : Mishap.None;
        player.Ask(() =>
        {
            var send = Web.Transport;
            return Web.Transport = (transfer, abort) =>
            {
                if (Changes.Contains(Path.GetFileNameWithoutExtension(transfer.Address.Split('?')[0])))
                    asked.Add(transfer.Address);
                return send(transfer, abort);
            };
        });
    }

    /// <summary>Gives the first change that the button asks for, once the player has agreed to its price.</summary>
    private string Press(string button)
    {
        asked.Clear();
        player.WaitAndTap(button);
        player.WaitFor(() => asked.Count > 0 || player.CanTap(Ok));
        asksFirst = asked.Count == 0;
        if (asksFirst)
            player.Tap(Ok);
        player.WaitFor(() => asked.Count > 0);
        return asked[0];
    }

    private void GiveUp()
    {
        string ignore = Localization.Get("text_key_ui_ignore");
        player.WaitFor(() => player.CanTap(ignore) || !player.Account.a_bDBSync);
        if (player.CanTap(ignore))
            player.Tap(ignore);
        player.WaitFor(() => !player.Account.m_bAPIProcess);
    }
}
