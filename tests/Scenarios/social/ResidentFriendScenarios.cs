using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the friendship with residents, whom the service simulates. They send requests to new players, accept those of
/// the player, and exchange friendship points.
/// </summary>
public sealed class ResidentFriendScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new ServiceSetup { Residents = true });
    private Player player = null!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_friends_button_is_marked_for_new_players_who_have_requests()
    {
        // Some residents, who are simulated players, send a friend request to every new player.
        scenario.Start("Ada").SignIn("Ada").GoTo(KQ_Constant.m_strSceneTown).SettleInTown();

        Assert.True(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));
    }

    /// <summary>
    /// Residents are simulated players. Friends can send each other a gift of ten friendship points once a day.
    /// </summary>
    [Fact]
    public void Residents_become_friends_with_the_player_and_exchange_friendship_points_daily()
    {
        const int FriendCount = 5;
        const int PointsOfGift = 10;
        player = scenario.StartInTown("Ada", level: 20);
        Assert.True(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));

        // Accept the requests of three residents, and send requests to two others.
        player.TapSideButton("friends");
        player.WaitAndTap("findTab");
        player.WaitForText("3 / 30");
        player.Picture("requests");
        for (int request = 0; request < 3; request++)
            TapFirst("accept");
        for (int request = 0; request < 2; request++)
            TapFirst("add");

        // They accept within a minute.
        scenario.Advance(TimeSpan.FromMinutes(1));
        player.WaitForText("is now your friend.");
        player.WaitAndTap("friendsTab");
        player.WaitForText($"{FriendCount} / 30");
        player.WaitForText("Lv. 20");

        // Sort the friends by level.
        player.Tap("byLevel");
        player.Step();
        var levels = player.Texts.Where(text => text.StartsWith("Lv. ")).Select(text => int.Parse(text[4..])).ToList();
        Assert.Equal(levels.OrderDescending(), levels);

        // The profile of a resident shows a hero in full gear.
        player.Tap(FindFirst("profile")!);
        player.WaitFor(() => player.CanTap("compare"));
        var gearSlots = player.Town.a_vUserInformationCTRL!.m_vUserItemEquipStateCtrl.m_vEquipSLOTs;
        Assert.All(gearSlots, slot => Assert.True(slot.Owner.Active));
        player.Back();
        player.WaitFor(() => player.CanTap("byLevel"));

        // Send points to one friend. The player gets as many, and it counts for missions.
        var countGifts = player.Count(KQ_MissionConditionType.friendshippoint_gift);
        int oldPoints = player.Account.a_iFriendshipPoint;
        player.Tap(FindFirst("gift")!);
        player.WaitForText("23h");
        player.Picture("friends");
        Assert.Equal([1], countGifts());
        Assert.Equal($"{oldPoints + PointsOfGift:N0}", player.TextOf("popup_friendscreen/friendship/value"));

        // Send points to all others. Closing the window must not cancel the running calls.
        player.WaitAndTap("giftAll");
        player.Back();
        player.WaitFor(() => player.Account.a_iFriendshipPoint == oldPoints + FriendCount * PointsOfGift);

        // On the next day, that is possible again. Every friend has sent points by mail in the meantime.
        scenario.Advance(TimeSpan.FromDays(1));
        player.SettleInTown().TapSideButton("friends");
        player.WaitFor(() => FindFirst("gift") != null);
        player.WaitAndTap("giftAll");
        player.WaitFor(() => player.Account.a_iFriendshipPoint == oldPoints + 2 * FriendCount * PointsOfGift);

        // Nobody can get another gift today, so the button looks disabled.
        player.Wait(0.5f);
        Assert.Equal("barred", player.Widget("giftAll").Get<Button>()!.Style);

        long account = player.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        Assert.Equal(FriendCount, mails.Count(mail => mail.Resource == KQ_ResourceType.friendship));
        player.AssertInSync();
    }

    /// <summary>Taps the first button with this name, and waits until its row has disappeared.</summary>
    private void TapFirst(string button)
    {
        player.WaitFor(() => FindFirst(button) != null && player.CanTap("search"));
        string? nickname = FindFirstNickname(button);
        player.Tap(FindFirst(button)!);
        player.WaitFor(() => FindFirstNickname(button) != nickname);
    }

    private SceneObject? FindFirst(string button)
    {
        var buttons = player.Town.a_vFriendScreen?.Owner.FindAll<Button>().Select(one => one.Owner);
        return buttons?.FirstOrDefault(one => one.Name == button);
    }

    /// <summary>Returns the name in the row of the first button with this name.</summary>
    private string? FindFirstNickname(string button)
    {
        var row = FindFirst(button)?.FindAbove<KQ_FriendItemCtrl>()?.Owner;
        return row?.FindDescendant("nickname")?.Get<Label>()?.Text;
    }
}
