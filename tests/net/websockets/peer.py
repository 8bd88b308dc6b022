"""A WebSocket server for tests, on sockets that are already listening: peer.py SOCKET SECURE_SOCKET FOLDER

The path of a URL selects what the server does. FOLDER contains its certificate."""
import asyncio, http, logging, socket, ssl, sys, urllib.parse
import websockets.legacy.server  # the same in all versions


async def serve(connection):
    action, *details = map(urllib.parse.unquote, connection.path.strip("/").split("/"))
    if action == "headers":
        lines = (f"{name}: {value}\n" for name, value in connection.request_headers.raw_items())
        await connection.send("".join(lines).encode())
    if action == "parts":
        await connection.send([b"one ", b"two ", b"three"])
    if action == "certificate":
        certificate = connection.transport.get_extra_info("peercert")
        await connection.send(str(certificate and certificate["subject"]).encode())
    if action == "text":
        await connection.send("text")
    if action == "close":
        await connection.close(int(details[0]), details[1])
    if action == "cut":
        connection.transport.abort()
    try:
        async for message in connection:
            await connection.send(message)
    finally:  # so that the next client can ask how this one ended
        ends.put_nowait(f"{connection.close_code} {connection.close_reason}")


async def answer_without_websocket(path, headers):
    if path == "/refused":
        return http.HTTPStatus.UPGRADE_REQUIRED, {"Content-Type": "text/plain"}, b"too old"
    if path == "/lastend":
        return http.HTTPStatus.OK, {}, (await ends.get()).encode()


async def main():
    global ends
    ends = asyncio.Queue()
    secure = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    secure.load_cert_chain(sys.argv[3] + "/certificate.pem", sys.argv[3] + "/key.pem")
    secure.verify_mode = ssl.CERT_OPTIONAL
    secure.load_verify_locations(sys.argv[3] + "/certificate.pem")
    for handle, context in (sys.argv[1], None), (sys.argv[2], secure):
        await websockets.legacy.server.serve(
            serve, sock=socket.socket(fileno=int(handle)), ssl=context, subprotocols=["bx.network"],
            process_request=answer_without_websocket, max_size=None, compression=None)
    await asyncio.Future()


logging.getLogger("websockets").setLevel(logging.CRITICAL)  # the tests end connections in all possible ways
asyncio.run(main())
