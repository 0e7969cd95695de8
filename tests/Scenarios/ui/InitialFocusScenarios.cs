using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that players reach the control they most likely want in a few presses after they have opened a window.
/// </summary>
public sealed class InitialFocusScenarios : IDisposable
{
    private const int Sword = 100200;

    /// <summary>
    /// The second line, for example, stands for a player who opens the bag ("items") and taps their equipped weapon.
    /// They most likely want the button "grow", so it must have the focus at once.
    /// </summary>
    private static readonly Way[] WaysInTown =
    [
        // The bag
        new("items", "bigGrid", 0),
        new("items > gear/weapon", "grow", 0),
        new("items > gear/ring", "reinforce", 4),
        new("items > half-levelled sword > grow", "take0", 0),
        new("items > gear/weapon > reinforce", "reinforcePremium", 0),
        new("items > gear/weapon > reinforce > reinforcePremium > confirm", "reinforcePremium", 0),
        new("items > combinable sword > mix", "bigGrid", 0),
        new("items > combinable sword > mix > ui_item", "startMix", 0),
        new("items > optionChange", "bigGrid", 0),
        new("items > optionChange > back > expand > back > optionChange", "bigGrid", 0),
        new("items > half-levelled sword > grow > back > optionChange", "equipped weapon", 0),
        new("items > optionChange > transcendable sword > back", "transcendable sword", 0),
        new("items > optionChange > tab_option_change/side/leave", "bigGrid", 0),
        new("items > optionChange > transcendable sword > expand > back > back", "optionChange", 1),
        new("items > optionChange > transcendable sword > back > bulkSell", "grade0", 0),
        new("items > autoEquip", "auto_best", 0),
        new("items > bulkSell", "grade0", 0),
        new("items > half-levelled sword > grow > back > bulkSell", "grade0", 0),
        new("items > upgradable sword > back > bulkSell > grade1 > back", "bulkSell", 0),
        new("items > upgradable sword", "advance", 0),
        new("items > upgradable sword", "equip", 1),
        new("items > upgradable sword", "worn", 8),
        new("items > transcendable sword", "bulkSell", 2),
        new("items > gear/weapon", "protect", 1),
        new("items > upgradable sword > advance", "startAdvance", 0),
        new("items > transcendable sword > transcend", "bigGrid", 0),
        new("items > optionChange > half-levelled sword > transcendable sword", "startTransfer", 0),
        new("items > optionChange > half-levelled sword > transcendable sword > key 3", "confirm", 0),
        new("items > optionChange > half-levelled sword > transcendable sword > back", "half-levelled sword", 0),
        new("items > combinable sword > sell > confirm > ok", "upgradable sword", 1),
        new("items > normal sword > sell > confirm > ok", "bigGrid", 0),
        new("items > half-levelled sword > grow > take1 > key 3 > confirm > done", "take0", 0),
        new("items > transcendable sword > equip > transcendable sword", "transcend", 0),
        new("items > transcendable sword > transcend > ui_item > startTranscend > done", "transcendable sword", 0),
        new("items > half-levelled sword > focus worn/reinforce > chosenItem/sell > confirm > ok", "bigGrid", 0),
        // Skills
        new("skills", "takedown/first", 0),
        new("skills > takedown/first", "raiseGold", 0),
        new("skills > airborne/first > raiseGold", "stat2", 2),
        new("skills > airborne/first > focus stat3", "raiseGold", 1),
        new("skills > airborne/first > stat3 > stat3", "raiseGold", 0),
        // Ancient forces
        new("side/ancients", "Resource_register", 0),
        new("side/ancients > Resource_register", "tribute0/amount", 0),
        new("side/ancients > Resource_register > focus openStorage", "one/thunder", 1),
        new("side/ancients > passive_skillinfo", "one/fire", 3),
        new("side/ancients > ancientTicket", "cards/0", 0),
        new("side/ancients > ancientTicket > back", "ancientTicket", 0),
        // Costumes
        new("side/costumes", "offers", 0),
        new("side/costumes", "buy", 1),
        new("side/costumes > offers", "buy", 1),
        new("side/costumes > focus buy > items > back", "offers", 0),
        new("side/costumes > ownedTab > ui_costume_item", "wear", 0),
        new("side/costumes > ownedTab > ui_costume_item > back", "ui_costume_item", 0),
        // Friends, guilds and rankings
        new("side/friends > findTab", "strangers", 0),
        new("side/friends > findTab > focus search", "findTab", 1),
        new("side/guild", "searchTab", 0),
        new("side/rankings > Ironvow > back > back", "side/rankings", 0),
        new("side/rankings > Ironvow > addFriend > back > back > back", "side/rankings", 0),
        // The shop
        new("shop", "Free", 0),
        new("shop > gearTab", "Free", 0),
        new("shop > stonesTab", "cards/0", 0),
        new("shop > stonesTab > cards/0 > fireChoice/pick > fireChoice/pick", "take", 0),
        new("shop > odinTab", "Free", 0),
        new("shop > packagesTab", "buy", 1),
        new("shop > ui_shop_banner", "packagesTab", 0),
        new("shop > packagesTab > buy > back", "next", 1),
        // Mail and options
        new("mail", "collectAll", 0),
        new("options > game", "quality/slider", 0),
        new("options > general", "copy", 0),
        // The map
        new("adventure > stage4", "start", 0),
        new("adventure > stage4", "goldBoost/slot", 1),
        new("adventure > stage2 > back > back > adventure", "stage2", 0),
        new("adventure > stage3 > back > back > adventure", "stage4", 0),
        new("adventure > chapters", "Chapter 8", 0),
        new("adventure > chapters > Chapter 7 > stage3 > back > back > adventure", "stage3", 0),
        // Dungeons
        new("kaya", "climb", 0),
        new("kaya > ui_kaya_stage_item", "climb", 1),
        new("kaya > ui_kaya_stage_item > current", "climb", 0),
        new("daily", "dailyElements", 0),
        new("valor", "trialStart", 0),
        new("valor > ui_item_subjugate", "trialStart", 1),
        // The arena
        new("arena", "arenaStart", 0),
        new("arena", "enterMelee", 2),
        new("arena > arenaStart", "leagueTab", 0),
        new("arena > arenaStart", "cancelMatch", 1),
        new("arena > arenaStart > back > arena", "cancelMatch", 1),
        new("arena > allTab", "arenaStart", 4),
        // Raids
        new("raid > partyRaid", "card0", 0),
        new("raid > partyRaid > card0", "raidCompanion1", 0),
        new("raid > partyRaid > card0 > raidCompanion1 > invite > raidCompanion2 > invite", "raidStart", 0),
        new("raid > partyRaid > raidCompanion1", "candidates", 0),
        new("raid > partyRaid > raidCompanion1 > back", "raidStart", 1),
        new("raid > partyRaid > card0 > raidStart > back", "raidCompanion1", 0),
        new("raid > partyRaid > level1", "raidStart", 3),
        new("raid > partyRaid > focus leader", "raidStart", 1),
        new("raid > liveRaid", "startRaid", 0),
    ];

    private static readonly Way[] WaysInGuild =
    [
        new("side/guild", "Blackbriar", 1),
        new("side/guild > focus Blackbriar", "membersTab", 1),
        new("side/guild > focus invite", "prevCategory", 1),
        new("side/guild > nextCategory > focus members/rows/0", "membersTab", 1),
        new("side/guild > boardTab", "write", 1),
        new("side/guild > warTab", "lands/rows/0", 1),
        new("side/guild > warTab > focus warState", "warTab", 1),
        new("side/guild > warTab > lands/rows/0", "ready", 0),
        new("side/guild > rankingTab", "guilds/rows", 1),
        new("side/guild > rankingTab > focus guilds/rows/0/details", "rankingTab", 1),
        new("side/territory", "ready", 0),
        new("side/territory > focus lands/rows/4", "ready", 1),
        new("side/territory > ready", "mate1", 0),
        new("side/territory > ready > mate1", "mates/rows/0", 0),
        new("side/territory > ready > mate1 > mates/rows/0", "mate2", 0),
        new("side/territory > ready > byLevel", "startBattle", 0),
        new("side/territory > ready > vacate > byRating", "startBattle", 0),
    ];

    /// <summary>The swords in the bag, and the reinforcement steps by which the test finds them.</summary>
    private static readonly Dictionary<string, string> Swords = new()
    {
        ["equipped weapon"] = "+1",
        ["normal sword"] = "+2",
        ["upgradable sword"] = "+3",
        ["half-levelled sword"] = "+5",
        ["combinable sword"] = "+7",
        ["transcendable sword"] = "+9",
    };

    private readonly Scenario scenario = new(setup: new() { Timetable = true, Residents = true });
    private Player player = null!;
    private bool hasGamepad;

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// For example, players who look at their weapon most likely want to level it up, so the button for that must have
    /// the focus. The list of ways contains many such cases. Some controls may be a few presses of an arrow key away.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_focus_starts_close_to_the_control_that_the_player_most_likely_needs(bool byGamepad)
    {
        hasGamepad = byGamepad;
        player = scenario.StartInTown(level: 60, prepare: (hero, _) => GiveItems(hero));

        var controlsTooFarAway = FindControlsTooFarFromFocus(WaysInTown);

        Assert.True(controlsTooFarAway.Count == 0, string.Join('\n', controlsTooFarAway));
    }

    /// <summary>
    /// For example, members who open a land of the guild war most likely want to get ready for it, so the button for
    /// that must have the focus.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_focus_starts_close_to_the_control_that_a_guild_member_most_likely_needs(bool byGamepad)
    {
        hasGamepad = byGamepad;
        player = scenario.StartInTown(level: 60, prepare: (hero, _) =>
        {
            hero.JoinGuild("Stormwatch");
            GiveItems(hero);
        });

        var controlsTooFarAway = FindControlsTooFarFromFocus(WaysInGuild);

        Assert.True(controlsTooFarAway.Count == 0, string.Join('\n', controlsTooFarAway));
    }

    private static void GiveItems(Hero owner)
    {
        owner.SetAmount(odin, 500_000);
        owner.SetAmount(ticket_P, 50);
        owner.SetAmount(ancient_bless, 9);
        owner.SetAmount(ticket_B, 0);
        owner.SetAmount(ticket_C, 0);

        // The equipped weapon must not look like one of the swords.
        var weapon = owner
            .Record.a_vITEMs.OfType<KQ_GearItem>()
            .First(item => item.a_vItemData!.a_eKind == KQ_ItemKind.weapon);
        weapon.a_iReinforce = 1;

        // Combining and transcending need a second item of the same kind.
        GiveSword(hero, level: 20, step: 7);
        GiveSword(hero, level: 20, step: 0);
        GiveSword(advanced, level: 20, step: 3);
        GiveSword(normal, level: 1, step: 2);
        GiveSword(ancient, level: 10, step: 5);
        GiveSword(imperishability, level: 20, step: 9);
        GiveSword(imperishability, level: 20, step: 0);

        void GiveSword(KQ_ItemGradeType grade, int level, int step)
        {
            var sword = Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, grade);
            sword.a_iUpgrade = level;
            sword.a_iReinforce = step;
            owner.Give(sword);
        }
    }

    /// <summary>
    /// Goes each of these ways, and then moves the focus to the control that the player most likely needs. Describes
    /// each case in which that has taken too many steps.
    /// </summary>
    private List<string> FindControlsTooFarFromFocus(Way[] ways)
    {
        player.RequireReactionTime();
        player.FramesAtOnce = 3;
        List<string> controlsTooFarAway = [];
        foreach (var way in ways)
        {
            player.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown().WaitUntilIdle();
            foreach (string action in way.Actions.Split(" > "))
                Do(action);

            // Players may go up and down first, or sideways first.
            var start = player.FocusedControl;
            var target = Find(way.Wanted);
            var steps = MoveFocusTo(target, isVerticalFirst: true);
            if (steps.Count > way.MaxSteps)
            {
                player.FocusedControl = start;
                steps = MoveFocusTo(target, isVerticalFirst: false);
            }

            string path = string.Join(", ", steps);
            if (steps.Count > way.MaxSteps)
                controlsTooFarAway.Add($"{way.Actions}: the way from {start} to {way.Wanted} is {path}");
        }

        return controlsTooFarAway;
    }

    private void Do(string action)
    {
        const string focus = "focus ";
        if (action == "back")
        {
            player.Press(hasGamepad ? Key.PadEast : Key.Escape);
            player.WaitUntilIdle().Wait(0.7f);
        }
        else if (action.StartsWith(focus))
        {
            player.FocusedControl = FindButton(action[focus.Length..]);
        }
        else if (action == "key 3")
        {
            player.Press(hasGamepad ? Key.PadWest : Key.Digit3);
            WaitForFocus(action);
        }
        else
        {
            player.FocusAndPress(FindButton(action), hasGamepad ? Key.PadSouth : Key.Enter);
            WaitForFocus(action);
        }
    }

    private void WaitForFocus(string action)
    {
        player.Wait(0.5f);
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        player.WaitUntilIdle().Wait(0.7f);
        player.WaitFor(() => player.FocusedControl != null, what: $"a focus after {action}");

        // The first visit opens a help page or an advertisement.
        if (player.Find("popup_inapp_webview") != null || player.Find("popup_ad_screen") != null)
        {
            player.PressEscape();
            player.Wait(0.7f);
        }
    }

    private SceneObject Find(string name) =>
        Swords.TryGetValue(name, out string? step) ? player.ScrollToRow(step) : player.Widget(name);

    private SceneObject FindButton(string name)
    {
        var widget = Find(name);
        return (widget.Find<Button>() ?? widget.FindAbove<Button>())!.Owner;
    }

    /// <summary>
    /// Moves the focus to the target with the arrow keys or the D-pad, and returns each step. If a key doesn't help, it
    /// tries the other direction.
    /// </summary>
    private List<string> MoveFocusTo(SceneObject target, bool isVerticalFirst)
    {
        const int giveUpAfter = 11;
        List<string> steps = [];
        HashSet<(SceneObject?, Key)> triedKeys = [];
        while (steps.Count < giveUpAfter && !HasFocus(target))
        {
            var focus = player.FocusedControl;
            var from = focus?.Get<Widget>()!.ScreenBounds ?? default;
            var to = target.Get<Widget>()!.ScreenBounds;
            var sideways = to.Centre.X > from.Centre.X ? Key.Right : Key.Left;
            var upOrDown = to.Centre.Y > from.Centre.Y ? Key.Up : Key.Down;

            bool isInSameRow = from.Min.Y < to.Max.Y && to.Min.Y < from.Max.Y;
            bool isInSameColumn = from.Min.X <= to.Max.X && to.Min.X <= from.Max.X;
            bool goesSideways = isVerticalFirst ? isInSameRow : !isInSameColumn;
            var (best, other) = goesSideways ? (sideways, upOrDown) : (upOrDown, sideways);
            bool isNew = triedKeys.Add((focus, best));
            var key = isNew ? best : other;

            player.Press(hasGamepad ? OnDPad(key) : key);
            player.Wait(0.3f);
            steps.Add($"{key} to {player.FocusedControl}");
        }

        return steps;
    }

    private bool HasFocus(SceneObject target) =>
        player.FocusedControl is { } focus && (focus.IsInside(target) || target.IsInside(focus));

    private static Key OnDPad(Key arrow) =>
        arrow switch
        {
            Key.Up => Key.PadUp,
            Key.Down => Key.PadDown,
            Key.Left => Key.PadLeft,
            _ => Key.PadRight,
        };

    /// <summary>What a player does first, and how far it may then be to the control that they want.</summary>
    /// <param name="Actions">
    /// The buttons that the player presses, from the town on. "back" is Escape, or B on a gamepad. "key 3" is X on a
    /// gamepad. "focus" moves the focus to a control without pressing it.
    /// </param>
    /// <param name="MaxSteps">How often the player may have to press an arrow key to reach the control.</param>
    private sealed record Way(string Actions, string Wanted, int MaxSteps);
}
