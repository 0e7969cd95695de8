using Orvane.Game;

namespace Orvane.Peer;

/// <summary>A test player who calls the web service without running the game.</summary>
public sealed class BarePlayer(string address, string name)
{
    private static readonly HttpClient Http = new(
        new SocketsHttpHandler { UseProxy = false, PooledConnectionLifetime = TimeSpan.Zero }
    );

    private long lastUpdateNumber;

    /// <summary>Nickname of the player, which is also the id of their device.</summary>
    public string Name => name;

    public long Account { get; private set; }

    /// <summary>Serial of the hero that the test has created for this player, or 0.</summary>
    public long Hero { get; set; }

    public int RoomPort { get; private set; }

    /// <summary>
    /// Returns the result code of a reply. Except for those in <see cref="ResultCode"/>, its meaning depends on the
    /// call.
    /// </summary>
    public static int ResultOf(JsonNode reply) => KQ_JSONCtrl.GetINT(reply["table0"]?[0], "Result", int.MinValue);

    /// <summary>Creates the account if necessary, and logs in.</summary>
    public BarePlayer LogIn()
    {
        var reply = Call(KQ_API.kq_login, name, (int)KQ_AccountType.device, "android")["table0"]?[0];
        Account = KQ_JSONCtrl.GetLONG(reply, "Serial No");
        RoomPort = KQ_JSONCtrl.GetINT(reply, "Port");
        int result = ResultOf(Call(KQ_API.kq_save_nick, Account, name));
        if (result != ResultCode.Success)
            throw new InvalidOperationException($"{name} can't log in.");

        return this;
    }

    /// <summary>Makes a call and returns the reply.</summary>
    public JsonNode Call(KQ_API call, params object?[] values)
    {
        using var reply = new StreamReader(Get(CallTable.Address(address, call, values)));
        return JsonNode.Parse(reply.ReadToEnd())!;
    }

    /// <summary>Makes a call that changes the account, after a begin call with a new update number.</summary>
    public JsonNode CallInUpdate(KQ_API call, params object?[] values)
    {
        Call(KQ_API.kq_begin_update, 1, name, Account, ++lastUpdateNumber, 0);
        return Call(call, values);
    }

    public Stream Get(string url)
    {
        using var request = new HttpRequestMessage(HttpMethod.Get, url)
        {
            Headers = { { CallTable.DeviceHeader, name } },
        };
        return Http.Send(request).EnsureSuccessStatusCode().Content.ReadAsStream();
    }

    /// <summary>
    /// Connects to the game room and logs in. The caller can change the login request, for example to join another
    /// room.
    /// </summary>
    public BareSession EnterRoom(Action<CS_LOGIN_REQ>? change = null)
    {
        var login = new CS_LOGIN_REQ
        {
            lUserID = Account,
            strName = name,
            nCSVersion = Constants.CS_VERSION,
        };
        change?.Invoke(login);
        var session = new BareSession(RoomPort);
        login.Send(session);
        session.LoginReply = session.Receive<CS_LOGIN_ACK>();
        return session;
    }
}
