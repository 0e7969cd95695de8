using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the friendship with residents, whom the service simulates. They send requests to new players, accept those of
/// the player, and exchange friendship points.
/// </summary>
public sealed class ResidentFriendScenarios : IDisposable
{
    private const int PointsPerGift = 10;

    private readonly Scenario scenario = new(setup: new ServiceSetup { Residents = true });
    private Player player = null!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_friends_button_is_marked_for_new_players_who_have_requests()
    {
        scenario.StartGame("Ada").SignIn("Ada").GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();

        Assert.True(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));
    }

    [Fact]
    public void Residents_send_friend_requests_and_accept_those_of_the_player()
    {
        player = scenario.StartInTown("Ada", level: 20);

        // Three residents have sent requests, so the button for friends is marked. Accept all three.
        Assert.True(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));
        player.TapSideButton("friends");
        player.WaitAndTap("findTab");
        player.WaitForText("3 / 30");
        player.Picture("requests");
        TapFirst("accept", times: 3);

        // Send requests to two residents whom the game suggests. They accept within a minute.
        TapFirst("add", times: 2);
        scenario.AdvanceClock(TimeSpan.FromMinutes(1));
        player.WaitForText("is now your friend.");

        // Now the player has 3 + 2 friends. The suggested ones have the same level as the player.
        player.WaitAndTap("friendsTab");
        player.WaitForText("5 / 30");
        player.WaitForText("Lv. 20");

        // Like every friend, a resident has a profile.
        AssertFirstProfileShowsAllGear();
    }

    [Fact]
    public void Friends_can_be_sorted_by_level()
    {
        player = scenario.StartInTown("Ada", prepare: (hero, _) =>
        {
            hero.AddFriend("Bo", level: 20);
            hero.AddFriend("Cy", level: 30);
            hero.AddFriend("Di", level: 10);
        });
        player.TapSideButton("friends");
        player.WaitFor(() => FindFirst("profile") != null);

        player.Tap("byLevel");
        player.Step();

        var levels = player.Texts.Where(text => text.StartsWith("Lv. "));
        Assert.Equal(["Lv. 30", "Lv. 20", "Lv. 10"], levels);
    }

    /// <summary>
    /// Once a day, a player can send each friend a gift of ten friendship points. The sender gets ten points too.
    /// </summary>
    [Fact]
    public void The_player_and_residents_can_send_each_other_friendship_points_every_day()
    {
        int friendCount = 0;
        player = scenario.StartInTown("Ada", level: 20, prepare: (hero, _) => friendCount = AcceptRequests(hero));
        int oldPoints = player.Account.a_iFriendshipPoint;
        int pointsForGiftsToAll = PointsPerGift * friendCount;

        // Send a gift to one friend, and then to all others. Close the window at once, which must not stop that.
        SendFirstGift();
        player.WaitAndTap("giftAll");
        player.PressEscape();
        WaitForPoints(oldPoints + pointsForGiftsToAll);

        // On the next day, all friends can get a gift again.
        scenario.AdvanceClock(TimeSpan.FromDays(1));
        player.ArriveInTown();
        OpenFriends();
        player.WaitAndTap("giftAll");
        WaitForPoints(oldPoints + 2 * pointsForGiftsToAll);

        // No friend can get a second gift on this day, so the button looks disabled, and only says that.
        player.Wait(0.5f);
        Assert.Equal("barred", player.Widget("giftAll").Get<Button>()!.Style);
        player.Tap("giftAll");
        player.WaitForText("You can't send gifts");

        // When this day began, each of these friends sent the player a gift too. It comes by mail.
        Assert.Equal(friendCount, CountMailedGifts());
        player.AssertSameDataAsService();
    }

    /// <summary>
    /// Accepts the friend requests that residents have sent to the new player, and returns their number.
    /// </summary>
    private static int AcceptRequests(Hero hero)
    {
        var residents = hero.Service.Db.QueryColumn<long>(
            $"SELECT account FROM friend_request WHERE other = {hero.Account}"
        );
        residents.ForEach(resident => Friends.AddFriendship(hero.Service, asker: resident, accepter: hero.Account));
        return residents.Count;
    }

    private void OpenFriends()
    {
        player.TapSideButton("friends");
        player.WaitFor(() => FindFirst("gift") != null);
    }

    /// <summary>
    /// Sends a gift to one friend, who can get the next one in a day. The player gets points, and missions count the
    /// gift.
    /// </summary>
    private void SendFirstGift()
    {
        int oldPoints = player.Account.a_iFriendshipPoint;
        var countGifts = player.TrackMissionProgress(KQ_MissionConditionType.friendshippoint_gift);
        OpenFriends();
        player.Tap(FindFirst("gift")!);
        player.WaitForText("23h");
        player.Picture("friends");
        Assert.Equal($"{oldPoints + PointsPerGift:N0}", player.TextOf("popup_friendscreen/friendship/value"));
        Assert.Equal([1], countGifts());
    }

    private void WaitForPoints(int points) => player.WaitFor(() => player.Account.a_iFriendshipPoint == points);

    private int CountMailedGifts()
    {
        long account = player.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        return mails.Count(mail => mail.Resource == KQ_ResourceType.friendship);
    }

    /// <summary>Opens the profile of the first friend. The hero there must have an item in each slot.</summary>
    private void AssertFirstProfileShowsAllGear()
    {
        player.Tap(FindFirst("profile")!);
        player.WaitFor(() => player.CanTap("compare"));
        var gearSlots = player.Town.a_vUserInformationCTRL!.m_vUserItemEquipStateCtrl.m_vEquipSLOTs;
        Assert.All(gearSlots, slot => Assert.True(slot.Owner.Active));
    }

    /// <summary>Taps the first button with this name, and waits until its row has disappeared.</summary>
    /// <param name="times">How often to do that.</param>
    private void TapFirst(string button, int times)
    {
        for (int time = 0; time < times; time++)
        {
            player.WaitFor(() => FindFirst(button) != null && player.CanTap("search"));
            string? nickname = FindFirstNickname(button);
            player.Tap(FindFirst(button)!);
            player.WaitFor(() => FindFirstNickname(button) != nickname);
        }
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
