namespace Orvane.Service;

/// <summary>One socket at the room server. Until it has logged in, nothing else that it sends is heeded.</summary>
internal sealed class Connection(RoomServer server, CSession session, string address)
{
    public RoomServer Server => server;

    public CSession Session => session;

    public string Address => address;

    public Member? Member { get; set; }

    public bool IsClosing { get; private set; }

    public void Send(CS_MESSAGE message) => Send(message.ToPacket());

    /// <summary>More can be received than sent: relaying such a message would end the session of everyone it was meant for.</summary>
    public void Send(CPacket packet)
    {
        if (packet.GetSize() <= CSession.MaxSendSize)
            session.Send(packet);
    }

    public void Refuse(LoginResult result)
    {
        Send(new CS_LOGIN_ACK { nResult = (int)result });
        Close(atOnce: false);
    }

    /// <summary>Takes the player out of the group and ends the session.</summary>
    public void Close(bool atOnce)
    {
        IsClosing = true;
        session.Shutdown(atOnce);
        if (Member is not { } member)
            return;
        Member = null;
        member.Group.Members.Remove(member);
        member.Group.Send(new CS_LEAVE_ACK { lUserID = member.Account, strName = member.Pass.Nickname }.ToPacket());
        if (member.Group.Members.Count == 0)
            server.Forget(member.Group);
    }
}

/// <summary>A session that has logged in. A player's id, the id of the player's unit and the account number are one.</summary>
internal sealed record Member(Connection Connection, RoomPass Pass, Group Group, byte Team)
{
    public long Account => Pass.Account;

    public RoomServer Server => Connection.Server;
}
