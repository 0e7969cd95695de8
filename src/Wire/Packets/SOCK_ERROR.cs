namespace P6NetLib;

/// <summary>Why a socket session ended.</summary>
public enum SOCK_ERROR
{
    NONE,
    CONNECT,
    WAITFORMESSAGE,
    RECEIVE,
    HOST_CLOSED,
    SEND,
    SENDCOMPLETE,
    SELF,
    TIMEOUT,
    DECRYPT,
    INVALIDPACKET,
}
