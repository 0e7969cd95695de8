using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that buttons keep up with players who press them again and again. In each test, the player presses eight
/// times, four times a second.
/// </summary>
public sealed class FastPressScenarios : IDisposable
{
    private const int Presses = 8;
    private const string ReinforceButton = "reinforceNormal/button";

    private readonly Scenario scenario = new();
    private Player player = null!;

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void Each_press_levels_up_a_skill(string device)
    {
        // The hero's level limits the level of skills. This hero rises to level 60 at once, and their skills still have
        // level 1, so each press can buy a level.
        player = scenario.StartHero("ui_scene_stage", gold: 100_000_000, prepare: (hero, ledger) =>
        {
            long experienceForLevel60 = KQ_LevelData.GetLevelData(59)!.a_lTotalEXP;
            ledger.AddExperience(hero, experienceForLevel60);
        });
        player.GoTo("ui_scene_skill").WaitFor(() => player.CanTap("raiseGold/button"));

        PressAgainAndAgain(device, "raiseGold/button");

        Assert.Equal(Presses, CountCalls(KQ_API.kq_skill_statup));
    }

    /// <summary>
    /// The input is off until the result has been shown. That takes longer than two presses, and the presses until then
    /// pay for nothing.
    /// </summary>
    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void Fast_presses_reinforce_an_item_again_as_soon_as_the_last_result_has_been_shown(string device)
    {
        OpenReinforcementWithoutQuestion();

        PressAgainAndAgain(device, ReinforceButton);

        Assert.InRange(CountCalls(KQ_API.kq_reinforce), 2, 3);
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void Each_press_claims_the_reward_of_a_mission_and_one_press_too_many_does_nothing(string device)
    {
        // The player has completed seven achievements, but has not claimed their rewards.
        int[] achievements = [2001, 2011, 2021, 2041, 2051, 2061, 2071];
        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            foreach (int id in achievements)
                StoreCompletedMission(hero, id);
        });

        player.Town.OpenMissionPopup();
        player.WaitAndTap("loopTab");
        player.WaitFor(() => player.CanTap("claim"));

        PressAgainAndAgain(device, "claim");

        // Where the rewards were, there is a button now that leads to the world map.
        Assert.Equal(achievements.Length, CountCalls(KQ_API.kq_mission_getreward));
        player.Wait(0.5f);
        Assert.NotNull(player.Find("loopTab"));
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void Each_press_collects_a_mail(string device)
    {
        player = scenario.StartInTown(
            prepare: static (_, ledger) =>
            {
                // There is one mail for each press.
                for (int count = 1; count <= Presses; count++)
                    ledger.SendMail(new Mail("text_key_mail_gift", gold, count));
            }
        );
        player.Tap("mail");
        player.WaitFor(() => player.CanTap("collect"));

        PressAgainAndAgain(device, "collect");

        Assert.Equal(Presses, CountCalls(KQ_API.kq_mail_getreward));
    }

    /// <summary>
    /// The player selects an item, presses "Sell", confirms the sale and closes the message about it. The question and
    /// the message ignore the first press, because they have just appeared.
    /// </summary>
    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void Six_presses_sell_an_item(string device)
    {
        SelectOneOfFiveSwords(normal);

        PressAgainAndAgain(device, "one/ok", "two/confirm", "chosenItem/sell", "ui_item");

        Assert.Equal(Presses / 6, CountCalls(KQ_API.kq_item_sell));
    }

    /// <summary>
    /// One press opens a box, and one skips its animation. But the clicks are so fast that every second one counts as
    /// part of a double click and has no effect, so the mouse needs twice as many.
    /// </summary>
    [Theory]
    [InlineData("Enter", Presses / 2)]
    [InlineData("mouse", Presses / 4)]
    public void Two_presses_of_Enter_or_four_clicks_open_a_mystery_box(string device, int expectedBoxes)
    {
        player = scenario.StartInTown(prepare: static (hero, _) => hero.SetAmount(mysterybox_key, 10));

        // Open the first box with one of the keys. After that, the button "again" opens another one.
        player.WaitAndTap("chest");
        player.WaitForText("with 1 key");
        player.TapButton("text_key_ui_ok");
        player.WaitFor(() => player.CanTap("again"));
        int boxesOpenedBefore = CountCalls(KQ_API.kq_mystery_reward);

        PressAgainAndAgain(device, "again");

        Assert.Equal(expectedBoxes, CountCalls(KQ_API.kq_mystery_reward) - boxesOpenedBefore);
    }

    /// <summary>Presses eight times, four times a second.</summary>
    /// <param name="buttons">Each press hits the first of these that can be pressed.</param>
    private void PressAgainAndAgain(string device, params string[] buttons)
    {
        player.RequireReactionTime();
        player.Wait(1);
        SceneObject? target = null;
        for (int press = 0; press < Presses; press++)
        {
            var next = buttons.Where(player.CanTap).Select(player.Find).FirstOrDefault() ?? target!;
            if (device == "Enter" && next != target)
                player.FocusedControl = next;
            target = next;
            new Hand(player, device, target.Get<Widget>()!.ScreenBounds.Centre).Press();
            player.Wait(0.2f);
        }
    }

    /// <summary>Opens the smithy for a sword. The player has ticked "Don't ask again".</summary>
    private void OpenReinforcementWithoutQuestion()
    {
        SelectOneOfFiveSwords(legend);
        KQ_ResMGR.a_inst.a_btReinforce_Normal = 1;
        player.Tap(player.Widget("chosenItem").FindDescendant("reinforce")!);
        player.WaitFor(() => player.CanTap(ReinforceButton));
    }

    private int CountCalls(KQ_API call) => scenario.Faults.CountOf(call);

    private static void StoreCompletedMission(Hero hero, int id) =>
        Missions.Store(
            hero.Service.Db,
            hero.Account,
            new(Guid: id, id, Complete: true, Rewarded: false, Created: 0, Progress: 1)
        );

    /// <summary>Opens a bag with five reinforced swords, and selects one of them.</summary>
    private void SelectOneOfFiveSwords(KQ_ItemGradeType grade)
    {
        const int Sword = 100200;
        player = scenario.StartHero("ui_scene_inventory", level: 30, gold: 3_000_000, prepare: (hero, ledger) =>
        {
            Array.ForEach([ticket_B, ticket_C, ticket_P], ticket => ledger.Grant(ticket, 100));
            for (int count = 0; count < 5; count++)
            {
                var sword = Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, grade);
                sword.a_iReinforce = 3;
                ledger.GrantItem(hero, sword);
            }
        });
        player.WaitForInventory();
        player.TapItem(player.Inventory.a_vTabItemList.First(slot => slot.a_vItem!.a_eGrade == grade).a_vItem!);
    }
}
