using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Checks that players reach the button they want in a few presses after they have opened a window.</summary>
public sealed class InitialFocusScenarios : IDisposable
{
    /// <summary>
    /// The buttons to press from the town on, the button that the player wants, and the highest number of steps to it.
    /// </summary>
    private static readonly (string Place, string Wanted, int Most)[] Ways =
    [
        ("items", "bigGrid", 0),
        ("items > gear/weapon", "grow", 0),
        ("items > gear/ring", "reinforce", 4),
        ("items > +5 > grow", "take0", 0),
        ("items > gear/weapon > reinforce", "reinforcePremium", 0),
        ("items > gear/weapon > reinforce > reinforcePremium > confirm", "reinforcePremium", 0),
        ("items > +7 > mix", "bigGrid", 0),
        ("items > +7 > mix > ui_item_small", "startMix", 0),
        ("items > optionChange", "bigGrid", 0),
        ("items > optionChange > < > expand > < > optionChange", "bigGrid", 0),
        ("items > +5 > grow > < > optionChange", "+1", 0),
        ("items > optionChange > +9 > <", "+9", 0),
        ("items > optionChange > tab_option_change/side/leave", "bigGrid", 0),
        ("items > optionChange > +9 > expand > < > <", "optionChange", 1),
        ("items > optionChange > +9 > < > bulkSell", "grade0", 0),
        ("items > autoEquip", "auto_best", 0),
        ("items > bulkSell", "grade0", 0),
        ("items > +5 > grow > < > bulkSell", "grade0", 0),
        ("items > +3 > < > bulkSell > grade1 > <", "bulkSell", 0),
        ("items > +3", "advance", 0),
        ("items > +3", "equip", 1),
        ("items > +3", "worn", 8),
        ("items > +9", "bulkSell", 2),
        ("items > gear/weapon", "protect", 1),
        ("items > +3 > advance", "startAdvance", 0),
        ("items > +9 > transcend", "bigGrid", 0),
        ("items > optionChange > +5 > +9", "startTransfer", 0),
        ("items > optionChange > +5 > +9 > [3]", "confirm", 0),
        ("items > optionChange > +5 > +9 > <", "+5", 0),
        ("items > +7 > sell > confirm", "+3", 1),
        ("items > +2 > sell > confirm", "bigGrid", 0),
        ("items > +5 > grow > take1 > [3] > confirm > done", "take0", 0),
        ("skills", "takedown/first", 0),
        ("skills > takedown/first", "raiseGold", 0),
        ("skills > airborne/first > raiseGold", "stat2", 2),
        ("skills > airborne/first > @stat3", "raiseGold", 1),
        ("skills > airborne/first > stat3 > stat3", "raiseGold", 0),
        ("side/ancients", "Resource_register", 0),
        ("side/ancients > Resource_register", "tribute0/amount", 0),
        ("side/ancients > Resource_register > @openStorage", "one/thunder", 1),
        ("side/ancients > passive_skillinfo", "one/fire", 3),
        ("side/ancients > ancientTicket", "Ancient Set Change Ticket", 0),
        ("side/ancients > ancientTicket > <", "ancientTicket", 0),
        ("side/costumes", "offers", 0),
        ("side/costumes", "buy", 1),
        ("side/costumes > offers", "buy", 1),
        ("side/costumes > @buy > items > <", "offers", 0),
        ("side/costumes > ownedTab > ui_costume_item", "wear", 0),
        ("side/costumes > ownedTab > ui_costume_item > <", "ui_costume_item", 0),
        ("side/friends > findTab", "strangers", 0),
        ("side/friends > findTab > @search", "findTab", 1),
        ("side/guild", "searchTab", 0),
        ("side/rankings > Ironvow > < > <", "side/rankings", 0),
        ("side/rankings > Ironvow > addFriend > < > < > <", "side/rankings", 0),
        ("shop", "Free", 0),
        ("shop > gearTab", "Free", 0),
        ("shop > stonesTab", "cards/0", 0),
        ("shop > stonesTab > cards/0 > fireChoice/pick > fireChoice/pick", "take", 0),
        ("shop > odinTab", "Free", 0),
        ("shop > packagesTab", "buy", 1),
        ("shop > ui_shop_banner", "packagesTab", 0),
        ("shop > packagesTab > buy > <", "next", 1),
        ("mail", "collectAll", 0),
        ("options > game", "quality/slider", 0),
        ("options > general", "copy", 0),
        ("adventure > stage4", "start", 0),
        ("adventure > stage4", "goldBoost/slot", 1),
        ("adventure > stage2 > < > < > adventure", "stage2", 0),
        ("adventure > stage3 > < > < > adventure", "stage4", 0),
        ("adventure > chapters", "Chapter 8", 0),
        ("adventure > chapters > Chapter 7 > stage3 > < > < > adventure", "stage3", 0),
        ("kaya", "climb", 0),
        ("kaya > ui_kaya_stage_item", "climb", 1),
        ("kaya > ui_kaya_stage_item > current", "climb", 0),
        ("daily", "dailyElements", 0),
        ("valor", "trialStart", 0),
        ("valor > ui_item_subjugate", "trialStart", 1),
        ("arena", "arenaStart", 0),
        ("arena", "enterMelee", 2),
        ("arena > arenaStart", "cancelMatch", 1),
        ("arena > arenaStart > < > arena", "cancelMatch", 1),
        ("arena > allTab", "arenaStart", 4),
        ("raid > partyRaid", "card0", 0),
        ("raid > partyRaid > card0 > raidCompanion1 > invite > raidCompanion2 > invite", "raidStart", 0),
        ("raid > partyRaid > raidCompanion1", "candidates", 0),
        ("raid > partyRaid > raidCompanion1 > <", "raidStart", 1),
        ("raid > partyRaid > card0 > raidStart > <", "raidCompanion1", 0),
        ("raid > partyRaid > level1", "raidStart", 3),
        ("raid > partyRaid > @leader", "raidStart", 1),
        ("raid > liveRaid", "startRaid", 0),
        ("items > +9 > equip > +9", "transcend", 0),
        ("items > +9 > transcend > ui_item_small > startTranscend > done", "grow", 0),
        ("items > +5 > @worn/reinforce > chosenItem/sell > confirm", "bigGrid", 0),
    ];

    /// <summary>The same table for guild members. "@" moves the focus to a control without pressing it.</summary>
    private static readonly (string Place, string Wanted, int Most)[] WaysOfMembers =
    [
        ("side/guild", "Blackbriar", 1),
        ("side/guild > @Blackbriar", "membersTab", 1),
        ("side/guild > @invite", "prevCategory", 1),
        ("side/guild > nextCategory > @members/rows/0", "membersTab", 1),
        ("side/guild > boardTab", "write", 1),
        ("side/guild > warTab", "lands/rows/0", 1),
        ("side/guild > warTab > @warState", "warTab", 1),
        ("side/guild > warTab > lands/rows/0", "ready", 0),
        ("side/guild > rankingTab", "guilds/rows", 1),
        ("side/guild > rankingTab > @guilds/rows/0/details", "rankingTab", 1),
        ("side/territory", "warTab", 0),
        ("side/territory > ready", "mate1", 0),
        ("side/territory > ready > mate1", "mates/rows/0", 0),
        ("side/territory > ready > mate1 > mates/rows/0", "mate2", 0),
        ("side/territory > ready > byLevel", "startBattle", 0),
        ("side/territory > ready > vacate > byRating", "startBattle", 0),
    ];

    private const int Sword = 100200;

    private readonly Scenario scenario = new(setup: new() { Timetable = true, Residents = true });

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(true, true)]
    public void The_focus_starts_close_to_the_control_that_the_player_most_likely_needs(bool byPad, bool inGuild)
    {
        var player = scenario.StartInTown(level: 60, prepare: (hero, ledger) =>
        {
            if (inGuild)
                Guilds.JoinOrCreate(hero.Service, hero.Account, "Stormwatch");
            Scenario.Hold(ledger, (odin, 500_000), (ticket_P, 50), (ancient_bless, 9), (ticket_B, 0), (ticket_C, 0));
            hero
                .Record.a_vITEMs.OfType<KQ_GearItem>()
                .First(item => item.a_vItemData!.a_eKind == KQ_ItemKind.weapon)
                .a_iReinforce = 1;
            foreach (
                var (grade, level, step) in new[]
                {
                    (KQ_ItemGradeType.hero, 20, 7),
                    (KQ_ItemGradeType.hero, 20, 0),
                    (KQ_ItemGradeType.advanced, 20, 3),
                    (KQ_ItemGradeType.normal, 1, 2),
                    (KQ_ItemGradeType.ancient, 10, 5),
                    (KQ_ItemGradeType.imperishability, 20, 9),
                    (KQ_ItemGradeType.imperishability, 20, 0),
                }
            )
            {
                var item = Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, grade);
                (item.a_iUpgrade, item.a_iReinforce) = (level, step);
                ledger.GrantItem(hero, item);
            }
        });
        player.RequireReactionTime();
        List<string> faults = [];
        foreach (var (place, wanted, most) in inGuild ? WaysOfMembers : Ways)
        {
            player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown().Idle();
            foreach (string button in place.Split(" > "))
                Open(player, button, byPad);
            var (begin, target) = (player.FocusedControl, player.Widget(wanted));
            var way = Steer(player, target, byPad, isLevelFirst: true);
            if (way.Count - 1 > most)
            {
                player.FocusedControl = begin;
                way = Steer(player, target, byPad, isLevelFirst: false);
            }

            if (way.Count - 1 > most)
                faults.Add($"{place}: the way to {wanted} is {string.Join(", ", way)}");
        }

        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    private static void Open(Player player, string button, bool byPad)
    {
        if (button == "<")
        {
            player.Press(byPad ? Key.PadEast : Key.Escape);
            player.Idle().Wait(0.7f);
            return;
        }

        if (button[0] == '@')
        {
            var target = player.Widget(button[1..]);
            player.FocusedControl = (target.Find<Button>() ?? target.FindAbove<Button>())!.Owner;
            return;
        }

        if (button == "[3]")
        {
            player.Press(byPad ? Key.PadWest : Key.Digit3);
        }
        else
        {
            var target = player.Widget(button);
            player.PressByKeys(
                (target.Find<Button>() ?? target.FindAbove<Button>())!.Owner,
                byPad ? Key.PadSouth : Key.Enter
            );
        }

        player.Wait(0.5f);
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        player.Idle().Wait(0.7f);
        player.WaitFor(() => player.FocusedControl != null, what: $"a frame after {button}");

        // The first visit opens a help page.
        if (player.Find("popup_inapp_webview") == null && player.Find("popup_ad_screen") == null)
            return;
        player.Back();
        player.Wait(0.7f);
    }

    /// <summary>
    /// Moves the focus to the target, either vertically or horizontally first, and changes direction when it gets
    /// stuck.
    /// </summary>
    private static List<string> Steer(Player player, SceneObject target, bool byPad, bool isLevelFirst)
    {
        List<string> way = [$"{player.FocusedControl}"];
        HashSet<(SceneObject?, Key)> tried = [];
        while (
            way.Count < 12
            && !(player.FocusedControl is { } framed && (framed.IsInside(target) || target.IsInside(framed)))
        )
        {
            var at = player.FocusedControl;
            var (from, to) = (at?.Get<Widget>()!.ScreenBounds ?? default, target.Get<Widget>()!.ScreenBounds);
            var (aside, up) = (
                to.Centre.X > from.Centre.X ? Key.Right : Key.Left,
                to.Centre.Y > from.Centre.Y ? Key.Up : Key.Down
            );
            bool goesAside = isLevelFirst
                ? from.Min.Y < to.Max.Y && to.Min.Y < from.Max.Y
                : from.Min.X > to.Max.X || to.Min.X > from.Max.X;
            var key = goesAside == tried.Add((at, goesAside ? aside : up)) ? aside : up;
            player.Press(
                !byPad
                    ? key
                    : key switch
                    {
                        Key.Up => Key.PadUp,
                        Key.Down => Key.PadDown,
                        Key.Left => Key.PadLeft,
                        _ => Key.PadRight,
                    }
            );
            player.Wait(0.3f);
            way.Add($"{key} to {player.FocusedControl}");
        }

        return way;
    }
}
