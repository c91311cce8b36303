// Sends a long list in several messages of a few elements each:
//
//     Kelm::VectorSender<u32> sender(send, 28, 50); // message 28, at most 50 ids in each
//     for (const u32 id : ids)
//         sender(id);
//
// What remains goes out at the end of the sender's scope. Includes the codec: use it in .cpp files.
#pragma once

#include "framework/bytes/codec.h"
#include "framework/log/log.h"
#include "framework/sockets/message.h"

#include <functional>
#include <utility>

namespace Kelm {

template<class T> class VectorSender {
public:
    using Send = std::function<void(u16 number, const std::string& payload)>;

    VectorSender(Send send, u16 number, std::size_t batchSize)
        : send(std::move(send)),
          number(number),
          batchSize(batchSize) {}
    ~VectorSender() {
        try {
            sendElements();
        } catch (const std::exception& error) { // nobody above could catch it
            Log::logerror_f("Message[%u]:%s", number, error.what());
        }
    }
    VectorSender(const VectorSender&) = delete;
    VectorSender& operator=(const VectorSender&) = delete;

    void operator()(const T& element) {
        batch.push_back(element);
        if (batch.size() >= batchSize)
            sendElements();
    }

    // A batch that is too long for one message goes out element by element. Throws
    // OutOfBoundException when a single element is too long; it is dropped then.
    void sendElements() {
        const std::vector<T> elements = std::exchange(batch, {});
        if (elements.empty())
            return;
        std::string payload = encode(elements);
        if (payload.size() <= payloadMax) {
            send(number, payload);
            return;
        }
        if (elements.size() == 1)
            throwMessageOutOfBoundException("Write Data > Buffer Size !");
        VectorSender single(send, number, 1);
        for (const T& element : elements)
            single(element);
    }

private:
    // A session that encrypts needs room to complete the last block.
    static constexpr std::size_t payloadMax = Message::sizeMax - Message::headerSize - 8;

    Send send;
    u16 number;
    std::size_t batchSize;
    std::vector<T> batch;
};

}
