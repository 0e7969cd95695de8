using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the mail window. Its tabs are gifts, items ("goods") and gold that players send each other ("trades").
/// </summary>
public sealed class MailScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Resources_gear_and_bundles_can_be_claimed_from_the_mailbox()
    {
        var ada = StartWithOneMailOfEachKind();
        long oldGold = ada.AmountOf(gold);
        long oldHalcons = ada.AmountOf(ice_halcon);
        int oldItemCount = CountItems(ada);
        ada.Tap("mail");
        WaitUntilPotionsExpire(ada);

        // Claim everything in the first tab at once. It contains only resources, such as gold.
        ada.Tap("collectAll");
        ada.WaitFor(() => ada.AmountOf(gold) == oldGold + 12_345);
        ada.Picture("collected");
        ada.Press(Key.Enter);

        // The tab for items has a random piece of gear, and a bundle of 20 halcons, which are materials for gear.
        ada.WaitAndTap("goods");
        ada.Picture("goods");
        ClaimGear(ada, NameOf(ada, shopItem: 201001));
        ada.WaitFor(() => ada.CanTap("goods"));
        Assert.Equal(oldItemCount + 1, CountItems(ada));
        ClaimHalconsOfIce(ada);
        ada.WaitFor(() => ada.AmountOf(ice_halcon) == oldHalcons + 20);
        ada.AssertSameDataAsService();
    }

    [Fact]
    public void The_mailbox_opens_at_the_gifts_and_claims_one_tab_at_a_time()
    {
        // The first two presents are in the tab for gifts, and the last one in that for keys.
        KQ_ResourceType[] presents = [hp_potion, thunder_halcon, arena_key];
        var ada = scenario.StartInTown("Ada", prepare: (hero, ledger) =>
        {
            hero.DeleteMail();
            foreach (var present in presents)
                ledger.SendMail(new Mail("text_key_mail_gift", present, 20));
        });
        ada.Tap("mail");

        ada.WaitAndTap("collectAll");
        ada.WaitUntilIdle().Picture("gifts claimed");
        Assert.Single(KQ_MailMGR.a_inst.a_vMail);

        // The tab stays open, although it is empty now.
        Assert.False(ada.CanTap("collectAll"));
        ada.Tap("keys");
        ada.WaitAndTap("collectAll");
        ada.WaitFor(() => KQ_MailMGR.a_inst.a_vMail.Count == 0);
    }

    [Fact]
    public void Mail_with_gear_shows_the_name_of_the_item()
    {
        // The mail contains another item of the same kind as one that the hero already has.
        KQ_ItemData sentItem = null!;
        var ada = scenario.StartInTown("Ada", prepare: (hero, ledger) =>
        {
            sentItem = hero.Record.a_vITEMs.OfType<KQ_GearItem>().First().a_vItemData!;
            ledger.SendMail(Mail.WithItem(Items.CreateItem(sentItem, KQ_ItemGradeType.rare)));
        });

        ada.Tap("mail");
        ada.WaitAndTap("goods");

        ada.WaitForText($"{Localization.Get(sentItem.a_strNameKey)} ×1");
        ada.Picture("gear");
    }

    [Fact]
    public void Gear_that_did_not_fit_into_the_bag_is_claimed_together_as_far_as_there_is_room_now()
    {
        const int FreeSlots = 2;
        var ada = StartWithGearInMail(itemCount: 5, FreeSlots);
        int oldItemCount = CountItems(ada);
        ada.Tap("mail");
        ada.WaitAndTap("goods");

        ClaimGear(ada, "Gear ×5");

        // The message closes by itself.
        ada.WaitForText("Your bag is full.");
        ada.Picture("rest_of_gear");
        ada.WaitFor(() => !ada.Shows("Your bag is full."));
        Assert.True(ada.Shows("Gear ×3"));
        Assert.Equal(oldItemCount + FreeSlots, CountItems(ada));
        ada.AssertSameDataAsService();

        // The game offers to equip the better one of the two items. Then there is no room at all.
        ada.WaitAndTap("skip");
        ada.WaitFor(() => ada.CanTap("collect"));
        ada.TapInRow("Gear ×3", "collect");
        ada.AnswerMessageBox("text_key_error_inven_full", "text_key_ui_cancel");
        Assert.True(ada.Shows("Gear ×3"));
    }

    [Fact]
    public void After_a_claim_of_many_items_a_message_names_the_first_one_and_counts_the_others()
    {
        var ada = StartWithGearInMail(itemCount: 4, freeSlots: 4);
        ada.Tap("mail");
        ada.WaitAndTap("goods");

        ClaimGear(ada, "Gear ×4");

        ada.WaitForText("and 3 more");
    }

    [Fact]
    public void The_message_after_each_claim_names_only_what_this_claim_has_brought()
    {
        const string FirstGift = "70 gold";
        const string SecondGift = "5 Odin";
        var ada = scenario.StartInTown("Ada", prepare: (hero, ledger) =>
        {
            hero.DeleteMail();
            ledger.SendMail(new Mail("text_key_mail_gift", gold, 70));
            ledger.SendMail(new Mail("text_key_mail_gift", odin, 5));
        });
        ada.Tap("mail");
        ada.WaitFor(() => ada.CanTap("collect"));

        // The message closes by itself.
        ada.TapInRow(FirstGift, "collect");
        ada.WaitForText("You received");
        Assert.True(ada.Shows(FirstGift));
        ada.WaitFor(() => !ada.Shows(FirstGift));

        ada.TapInRow(SecondGift, "collect");
        ada.WaitForText("You received");
        Assert.True(ada.Shows(SecondGift));
        Assert.False(ada.Shows(FirstGift));
    }

    [Fact]
    public void New_mail_appears_in_the_open_mailbox_and_expired_mail_disappears()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.DeleteMail());
        ada.Tap("mail");
        ada.WaitForText("No mail in this tab.");

        var gift = new Mail("text_key_mail_friendship", gold, 7);
        SendMail(ada, gift);
        ada.WaitFor(() => CountListedMails() == 1);
        SendMail(ada, gift);
        ada.WaitFor(() => CountListedMails() == 2);

        SendMail(ada, gift with { Expires = scenario.Service.Now.AddMinutes(2) });
        ada.WaitFor(() => CountListedMails() == 3);
        scenario.AdvanceClock(TimeSpan.FromMinutes(3));
        ada.WaitFor(() => CountListedMails() == 2);

        int CountListedMails() => ada.Town.a_vLetterBoxCTRL!.m_vGrid.Count;
    }

    [Fact]
    public void All_mail_of_a_tab_is_claimed_in_one_request_and_only_what_the_player_can_not_hold_stays()
    {
        // One mail has a potion. The player already has as many potions as possible.
        var ada = scenario.StartInTown("Ada", level: 5, prepare: (hero, ledger) =>
        {
            hero.DeleteMail();
            ledger.Grant(hp_potion, ledger.RemainingCapacityOf(hp_potion));
            ledger.SendMail(new Mail("text_key_mail_gift", hp_potion, 1));
            SendMailsWithOneGold(ledger, mailCount: 299);
        });
        long oldGold = ada.AmountOf(gold);
        ada.Tap("mail");
        ada.WaitForText("300 / 300");
        ada.Wait(0.5f);

        ada.Tap("collectAll");

        // A message names everything that the player has received, and says that something is left.
        ada.WaitForText("stays in your mail");
        Assert.True(ada.Shows("299 gold"));
        Assert.True(ada.Shows("1 / 300"));
        Assert.Equal(oldGold + 299, ada.AmountOf(gold));
        Assert.Equal(1, scenario.Faults.CountOf(KQ_API.kq_mail_getreward));
    }

    /// <summary>The game must never pause for garbage collection, so its frames must not allocate memory.</summary>
    [Fact]
    public void A_full_mailbox_allocates_no_memory_while_the_player_does_nothing()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, ledger) =>
        {
            hero.DeleteMail();
            SendMailsWithOneGold(ledger, mailCount: 300);
        });
        ada.Tap("mail");
        ada.WaitForText("300 / 300");
        ada.Wait(0.5f);

        Assert.Equal(0, ada.BytesAllocatedInFrames(60));
    }

    [Fact]
    public void Reaching_level_10_sends_a_gift_by_mail_and_shows_a_hint()
    {
        // The hero is a single point of experience below level 10.
        var ada = scenario.StartInTown("Ada", level: 9, prepare: (hero, ledger) =>
        {
            long experienceForLevel10 = KQ_LevelData.GetLevelData(9)!.a_lTotalEXP;
            ledger.AddExperience(hero, experienceForLevel10 - 1 - hero.Experience);
        });

        // A victory brings more than that.
        ada.EnterStage(StageIds.Adventure).Fight().LeaveStage().GoTo(KQ_Constant.m_strSceneTown);
        ada.WaitForText("You got a gift for levelling up");
        ada.Picture("hint");

        // The gift is in the mailbox.
        ada.ArriveInTown().Tap("mail");
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vLetterBoxCTRL.Exists());
        ada.Wait(0.3f);
        ada.ScrollToRow("For reaching level 10");
    }

    /// <summary>Players can send each other gold. The receiver can accept it or return it.</summary>
    /// <param name="button">The button that the receiver presses.</param>
    /// <param name="question">Text key of the question that the button asks.</param>
    /// <param name="request">The request that the game then sends.</param>
    /// <param name="goldOfReceiver">The gold that the receiver has got after that.</param>
    /// <param name="goldInMailOfSender">The gold that the sender has got back by mail.</param>
    [Theory]
    [InlineData("accept", "text_key_ui_send_gold_msg_05", KQ_API.kq_mail_getreward, 10_000, 0)]
    [InlineData("return", "text_key_ui_send_gold_msg_07", KQ_API.kq_send_gold, 0, 10_000)]
    public void Gold_in_the_mail_can_be_accepted_or_returned_only_once_even_if_the_reply_is_lost(
        string button,
        string question,
        KQ_API request,
        int goldOfReceiver,
        int goldInMailOfSender
    )
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        long oldGold = bo.AmountOf(gold);
        SendMailWithTenThousandGold(from: ada, to: bo);
        OpenGoldInMail(bo, "10,000 gold");
        bo.WaitFor(() => bo.CanTap(button));

        // The service does what Bo wants, but he gets an error message, because its reply is lost.
        bo.LoseReply(scenario.Faults, request, () =>
        {
            bo.Tap(button);
            bo.AnswerMessageBox(question, "text_key_ui_yes");
        });

        // His game reloads the account. The mail is gone.
        bo.AcceptReload().ArriveInTown().Tap("mail");
        bo.WaitAndTap("trades");
        bo.WaitForText("No mail in this tab.");

        // The gold has reached exactly one of the two.
        Assert.Equal(oldGold + goldOfReceiver, bo.AmountOf(gold));
        Assert.Equal(goldInMailOfSender, SumGoldInMail(of: ada, from: bo));
    }

    /// <summary>Sending gold costs a fee in odin.</summary>
    [Fact]
    public void The_sender_of_gold_can_let_the_receiver_pay_the_fee()
    {
        const int FeeForTwentyThousand = 20;
        var ada = scenario.StartInTown("Ada", level: 30);
        var bo = scenario.StartInTown("Bo", level: 30);
        var oldAmountsOfAda = GetAmounts(ada);
        var oldAmountsOfBo = GetAmounts(bo);

        // Remove the mark for new mail from Bo's game. It must come back with the gold.
        bo.InGame(() => KQ_MailMGR.a_inst.a_bNewMail = false);

        // Ada raises the amount from 10,000 gold to 20,000, and lets Bo pay the fee.
        ada.Tap("mail");
        ChooseBoAsReceiver(ada);
        ada.WaitAndTap("more");
        ada.WaitAndTap("hePays");
        SendGold(ada, question: "text_key_ui_send_gold_msg_02");
        bo.WaitFor(() => KQ_MailMGR.a_inst.a_bNewMail);

        AcceptTwentyThousandGold(bo);
        AssertChange(ada, oldAmountsOfAda, ofGold: -20_000, ofOdin: 0);
        AssertChange(bo, oldAmountsOfBo, ofGold: 20_000, ofOdin: -FeeForTwentyThousand);
        ada.AssertSameDataAsService();
        bo.AssertSameDataAsService();
    }

    [Fact]
    public void Returned_gold_waits_in_the_senders_mail_even_after_a_restart_but_the_fee_is_lost()
    {
        const int FeeForTenThousand = 10;
        var ada = scenario.StartInTown("Ada", level: 30);
        var bo = scenario.StartInTown("Bo", level: 30);
        long oldGold = ada.AmountOf(gold);
        long oldOdin = ada.AmountOf(odin);

        // Ada sends 10,000 gold, and pays the fee herself. Bo returns the gold.
        ada.Tap("mail");
        ChooseBoAsReceiver(ada);
        SendGold(ada, question: "text_key_ui_send_gold_msg_01");
        Assert.Equal(oldGold - 10_000, ada.AmountOf(gold));
        ReturnTenThousandGold(bo);

        // The service and Ada's game restart. Then she claims the gold.
        scenario.Service.Restart();
        ada = scenario.RestartGame(ada).ReturnToTown();
        OpenGoldInMail(ada, "Your gold was returned");
        ada.WaitForText("No mail in this tab.");

        Assert.Equal(oldGold, ada.AmountOf(gold));
        Assert.Equal(oldOdin - FeeForTenThousand, ada.AmountOf(odin));
    }

    private static int CountItems(Player player) => player.Account.GetCharacterDB()!.a_vITEMs.Count;

    /// <summary>Claims the mail with gear that shows this text. The player turns the cards and closes them.</summary>
    private static void ClaimGear(Player player, string mail)
    {
        player.TapInRow(mail, "collect");
        player.WaitFor(() => player.Town.a_vShopResultCTRL.OrNull()?.a_eCurrentCardState == KQ_CardCurrentState.arrive);
        player.PressEscape();
        player.Wait(2);
        player.PressEscape();
        player.WaitFor(() => !player.Shows(mail));
    }

    /// <summary>Claims a bundle of halcons, and chooses ice as their element.</summary>
    private static void ClaimHalconsOfIce(Player player)
    {
        player.TapInRow(NameOf(player, shopItem: 201010), "collect");
        player.Picture("bundle");
        player.Tap(player.Widget("iceChoice").Find<TouchArea>()!.Owner);
        player.Wait(0.3f);
        player.Press(Key.Enter);
        player.WaitAndTap("confirm");
    }

    private static string NameOf(Player player, int shopItem) =>
        player.InGame(() => Localization.Get(KQ_ShopMGR.a_inst.GetShopData(shopItem)!.a_strName));

    private static (long Gold, long Odin) GetAmounts(Player player) => (player.AmountOf(gold), player.AmountOf(odin));

    private static void AssertChange(Player player, (long Gold, long Odin) oldAmounts, int ofGold, int ofOdin)
    {
        Assert.Equal(oldAmounts.Gold + ofGold, player.AmountOf(gold));
        Assert.Equal(oldAmounts.Odin + ofOdin, player.AmountOf(odin));
    }

    /// <summary>Opens the mailbox, and in it the mail with gold that shows this text.</summary>
    private static void OpenGoldInMail(Player player, string text)
    {
        player.Tap("mail");
        player.WaitAndTap("trades");
        player.TapInRow(text, "collect");
    }

    private static void AcceptTwentyThousandGold(Player receiver)
    {
        receiver.Tap("mail");
        receiver.WaitAndTap("trades");
        receiver.Picture("trades");
        receiver.TapInRow("20,000 gold", "collect");
        receiver.Picture("receipt");
        receiver.Tap("accept");
        receiver.AnswerMessageBox("text_key_ui_send_gold_msg_06", "text_key_ui_yes");
        receiver.WaitForText("No mail in this tab.");
    }

    private static void ReturnTenThousandGold(Player receiver)
    {
        OpenGoldInMail(receiver, "10,000 gold");
        receiver.WaitAndTap("return");
        receiver.AnswerMessageBox("text_key_ui_send_gold_msg_07", "text_key_ui_yes");
        receiver.WaitForText("No mail in this tab.");
    }

    private static void SendMailsWithOneGold(Ledger ledger, int mailCount)
    {
        for (int number = 1; number <= mailCount; number++)
            ledger.SendMail(new Mail("text_key_mail_gift", gold, 1));
    }

    /// <summary>Lets a player, who has opened the mailbox, search for Bo to send him gold.</summary>
    private static void ChooseBoAsReceiver(Player sender)
    {
        sender.WaitAndTap("sendGold");
        sender.Wait(0.3f);
        sender.Type("Bo");
        sender.Press(Key.Enter);
        sender.WaitFor(() => sender.CanTap("choose"));
        sender.Picture("receivers");
        sender.Tap("choose");
    }

    /// <param name="question">Text key of the question that the game asks first.</param>
    private static void SendGold(Player sender, string question)
    {
        sender.Picture("amount");
        sender.Tap("send");
        sender.AnswerMessageBox(question, "text_key_ui_ok");
        sender.WaitFor(() => sender.Shows("on its way to Bo") && sender.CanTap("sendGold"));
    }

    /// <summary>
    /// Starts with weapons that did not fit into the bag. They are in one mail. Now the bag has some free slots.
    /// </summary>
    private Player StartWithGearInMail(int itemCount, int freeSlots) =>
        scenario.StartInTown("Ada", prepare: (hero, ledger) =>
        {
            hero.DeleteMail();
            hero.FillBag(KQ_EquipPart.weapon);
            var weapon = (KQ_GearItem)hero.Record.a_vITEMs[^1];
            for (int count = 0; count < itemCount; count++)
                ledger.GrantItem(hero, Items.CreateItem(weapon.a_vItemData!, KQ_ItemGradeType.rare));
            foreach (var item in hero.Record.a_vITEMs.TakeLast(freeSlots).ToList())
                ledger.RemoveItem(hero, (KQ_GearItem)item);
        });

    /// <summary>Uses a command for developers that sends one mail of each kind.</summary>
    private Player StartWithOneMailOfEachKind()
    {
        var player = scenario.StartInTown("Ada", prepare: (hero, _) => hero.DeleteMail());
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "mail Ada");
        return player;
    }

    /// <summary>Lets two minutes pass. The potions in the open mailbox can only be claimed within this time.</summary>
    private void WaitUntilPotionsExpire(Player player)
    {
        player.WaitForText("Health Potion ×5");
        player.Picture("gifts");
        scenario.AdvanceClock(TimeSpan.FromMinutes(2));
        player.WaitFor(() => !player.Shows("Health Potion ×5"));
    }

    /// <summary>Sends gold as one player does to another. The sender has paid the fee for it.</summary>
    private void SendMailWithTenThousandGold(Player from, Player to)
    {
        var mail = new Mail("text_key_ui_send_gold_basic_msg", gold, 10_000)
        {
            Type = KQ_MailType.Exchange_FeePayment,
            Sender = from.Account.a_lSerialNO,
        };
        SendMail(to, mail);
    }

    private long SumGoldInMail(Player of, Player from)
    {
        long receiver = of.Account.a_lSerialNO;
        long sender = from.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, receiver));
        return mails.Where(mail => mail.Sender == sender && mail.Resource == gold).Sum(mail => mail.Count);
    }

    /// <summary>Sends a mail to a player, whose running game is told about it.</summary>
    private void SendMail(Player receiver, Mail mail)
    {
        long account = receiver.Account.a_lSerialNO;
        scenario.InService(service => new Ledger(service, account, "scenario").SendMailAndNotify(mail));
    }
}
