using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Checks that buttons keep up with players who press them again and again.</summary>
public sealed class FastPressScenarios
{
    /// <summary>
    /// A sale takes three presses, because the player has to select the item and to confirm the sale. The question
    /// ignores the first press, because it has just appeared. One press skips the show of a mystery box, and the next
    /// one comes too early for the player to have seen the prize.
    /// </summary>
    /// <param name="buttons">The buttons that the player presses. The first one that works is next.</param>
    /// <param name="call">The web call that each effect needs.</param>
    [Theory]
    [InlineData("raiseGold/button", KQ_API.kq_skill_statup, 8, 8)]
    [InlineData("reinforceNormal/button", KQ_API.kq_reinforce, 8, 8)]
    [InlineData("reinforceBack", KQ_API.kq_reinforce, 8, 8)]
    [InlineData("claim", KQ_API.kq_mission_getreward, 8, 8)]
    [InlineData("collect", KQ_API.kq_mail_getreward, 8, 8)]
    [InlineData("two/confirm chosenItem/sell ui_item_small", KQ_API.kq_item_sell, 2, 2)]
    [InlineData("again", KQ_API.kq_mystery_reward, 3, 2)]
    public void Eight_presses_at_four_a_second_all_count(string buttons, KQ_API call, int byEnter, int byMouse) =>
        Assert.Equal(
            (byEnter, byMouse),
            (CountEffects("Enter", buttons.Split(' '), call), CountEffects("mouse", buttons.Split(' '), call))
        );

    private static int CountEffects(string way, string[] buttons, KQ_API call)
    {
        using var scenario = new Scenario();
        var player = call switch
        {
            KQ_API.kq_skill_statup => ComeToSkills(scenario),
            KQ_API.kq_reinforce => ComeToSmithy(scenario),
            KQ_API.kq_item_sell => ComeToBag(scenario, normal),
            KQ_API.kq_mystery_reward => ComeToBox(scenario),
            _ => ComeToClaim(scenario, buttons[0]),
        };
        player.RequireReactionTime();
        player.Wait(1);
        int before = scenario.Faults.CountOf(call);
        SceneObject? button = null;
        for (int press = 0; press < 8; press++)
        {
            var next = buttons.Where(player.CanTap).Select(player.Find).FirstOrDefault() ?? button!;
            if (way == "Enter" && next != button)
                player.FocusedControl = next;
            button = next;
            new Hand(player, way, button.Get<Widget>()!.ScreenBounds.Centre).Press();
            player.Wait(0.2f);
        }

        return scenario.Faults.CountOf(call) - before;
    }

    private static Player ComeToSkills(Scenario scenario)
    {
        var player = scenario.StartHero("ui_scene_stage", gold: 100_000_000, prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(59)!.a_lTotalEXP)
        );
        player.GoTo("ui_scene_skill").WaitFor(() => player.CanTap("raiseGold/button"));
        return player;
    }

    private static Player ComeToSmithy(Scenario scenario)
    {
        var player = ComeToBag(scenario, legend);
        (KQ_ResMGR.a_inst.a_btReinforce_Normal, KQ_ResMGR.a_inst.a_btReinforce_Back) = (1, 1);
        player.Tap(player.Widget("chosenItem").FindDescendant("reinforce")!);
        player.WaitFor(() => player.CanTap("reinforceBack"));
        return player;
    }

    private static Player ComeToBag(Scenario scenario, KQ_ItemGradeType grade)
    {
        const int Sword = 100200;
        var player = scenario
            .StartHero("ui_scene_inventory", 30, 3_000_000, prepare: (hero, ledger) =>
            {
                Array.ForEach([ticket_B, ticket_C, ticket_P], ticket => ledger.Pay(ticket, 100));
                for (int i = 0; i < 5; i++)
                {
                    var item = Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, grade);
                    item.a_iReinforce = 3;
                    ledger.GrantItem(hero, item);
                }
            })
            .SettleInInventory();
        player.TapItem(player.Inventory.a_vTabItemList.First(slot => slot.a_vItem!.a_eGrade == grade).a_vItem!);
        return player;
    }

    private static Player ComeToBox(Scenario scenario)
    {
        var player = scenario.StartInTown(prepare: (_, ledger) => ledger.Pay(mysterybox_key, 10));
        player.WaitAndTap("chest");
        player.WaitForText("with 1 key");
        player.TapButton("text_key_ui_ok");
        player.WaitFor(() => player.CanTap("again"));
        return player;
    }

    private static Player ComeToClaim(Scenario scenario, string button)
    {
        int[] achievements = [2001, 2011, 2021, 2041, 2051, 2061, 2071, 2091, 2101, 2111];
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 30, prepare: (hero, ledger) => Array.ForEach(achievements, id =>
            {
                ledger.SendMail(new Mail("text_key_mail_gift", gold, id));
                Missions.Store(hero.Service.Db, hero.Account, new(id, id, true, false, 0, 1));
            }));
        if (button == "collect")
        {
            player.Tap("mail");
        }
        else
        {
            player.Ask(() => player.Town).OpenMissionPopup();
            player.WaitAndTap("loopTab");
        }

        player.WaitFor(() => player.CanTap(button));
        return player;
    }
}
