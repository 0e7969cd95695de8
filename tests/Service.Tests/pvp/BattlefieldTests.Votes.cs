using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// A team can vote to expel a member who does not fight. Ada, Bo and an idle player are in one team, and an opponent is
/// in the other. Only Ada and Bo can vote about the idle player.
/// </summary>
public partial class BattlefieldTests
{
    [Fact]
    public void A_team_can_vote_only_about_a_player_who_has_not_fought_for_a_minute()
    {
        var team = EnterTeam();

        // The idle player has just arrived.
        Assert.False(ProposeVote(team.Ada, about: team.Idle));

        Service.AdvanceClock(TimeSpan.FromSeconds(60));

        // Bo has just hit a boss, which Ada's game has spawned.
        SpawnBoss(team.Ada);
        team.Bo.HitMonster(Boss, damage: 10);
        Assert.False(ProposeVote(team.Ada, about: team.Bo));

        Assert.True(ProposeVote(team.Ada, about: team.Idle));
    }

    [Fact]
    public void Players_cannot_propose_to_expel_an_opponent_or_themselves()
    {
        var team = EnterTeam();

        // Nobody has fought for a minute, so a vote about anybody would be possible.
        Service.AdvanceClock(TimeSpan.FromSeconds(60));

        Assert.False(ProposeVote(team.Opponent, about: team.Idle));
        Assert.False(ProposeVote(team.Ada, about: team.Ada));
    }

    [Fact]
    public void Each_team_has_only_one_vote_at_a_time()
    {
        var team = EnterTeam();
        StartVoteAboutIdlePlayer(team);

        // Ada has not fought either, but the first vote still goes on.
        Assert.False(ProposeVote(team.Bo, about: team.Ada));
    }

    [Fact]
    public void Half_of_the_votes_are_not_enough_to_expel_a_player()
    {
        var team = EnterTeam();
        StartVoteAboutIdlePlayer(team);

        // One of the two votes is against the idle player.
        Vote(team.Ada, agrees: false);
        Vote(team.Bo, agrees: true);

        AssertResult(team, isExpelled: false);
    }

    [Fact]
    public void Players_who_do_not_answer_agree_to_expel_the_player()
    {
        var team = EnterTeam();
        StartVoteAboutIdlePlayer(team);

        Vote(team.Ada, agrees: true);

        // Bo does not answer in time.
        Service.AdvanceClock(TimeSpan.FromSeconds(10));

        AssertResult(team, isExpelled: true);
    }

    [Fact]
    public void Only_the_first_answer_of_a_player_counts()
    {
        var team = EnterTeam();
        StartVoteAboutIdlePlayer(team);

        // Ada first says no. Her second answer does not count.
        Vote(team.Ada, agrees: false);
        Vote(team.Ada, agrees: true);

        // Bo does not answer in time, which counts as a yes. One yes and one no are not enough.
        Service.AdvanceClock(TimeSpan.FromSeconds(10));

        AssertResult(team, isExpelled: false);
    }

    [Fact]
    public void The_idle_player_and_the_other_team_cannot_vote()
    {
        var team = EnterTeam();
        StartVoteAboutIdlePlayer(team);

        // If these two votes counted, only half of all votes would be against the idle player.
        Vote(team.Idle, agrees: false);
        Vote(team.Opponent, agrees: false);
        Vote(team.Ada, agrees: true);
        Vote(team.Bo, agrees: true);

        AssertResult(team, isExpelled: true);
    }

    private Team EnterTeam()
    {
        // Players join the two teams by turns.
        AdvanceClockTo(HourOfRound, minute: 10);
        var ada = Play("Ada");
        var opponent = Play("Foe");
        var bo = Play("Bo");
        Play("OtherFoe");
        var idle = Play("Idle");
        Assert.Equal(ada.LoginReply.btTeam, idle.LoginReply.btTeam);
        return new Team(ada, bo, idle, opponent);
    }

    private void StartVoteAboutIdlePlayer(Team team)
    {
        Service.AdvanceClock(TimeSpan.FromSeconds(60));
        Assert.True(ProposeVote(team.Ada, about: team.Idle));
    }

    /// <summary>Proposes to expel a player. Returns whether the vote takes place.</summary>
    private static bool ProposeVote(BareSession player, BareSession about)
    {
        player.ReadWaitingMessages();
        new CS_KICKVOTESTART_REQ { lTargetID = about.Account }.Send(player);
        return player.Receive<CS_KICKVOTESTART_ACK>().btResult == 0;
    }

    private static void Vote(BareSession player, bool agrees)
    {
        new CS_KICKVOTE_REQ { bAgree = agrees }.Send(player);
        player.ReadWaitingMessages();
    }

    /// <summary>The whole team learns the result, also the expelled player. The other team does not.</summary>
    private static void AssertResult(Team team, bool isExpelled)
    {
        Assert.Equal(isExpelled, NextResult(team.Ada));
        Assert.Equal(isExpelled, NextResult(team.Idle));
        Assert.DoesNotContain(CS_PROTOCOL.CS_KICKVOTE_ACK, team.Opponent.ReadWaitingMessages());

        static bool NextResult(BareSession player) => player.Receive<CS_KICKVOTE_ACK>().bAgree;
    }

    private sealed record Team(BareSession Ada, BareSession Bo, BareSession Idle, BareSession Opponent);
}
